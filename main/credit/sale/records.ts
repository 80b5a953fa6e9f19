/*
 * Turns a finished credit plan into rows: one credit sale, then a receivable and an installment
 * for each part of the plan. The credit sale goes in first because the installments refer to its
 * id, and each receivable precedes its installment for the same reason. Afterwards the customer's
 * running balance grows by the total due and the audit entry is written. All rows share the stamp
 * handed in, and the terms are taken as the plan gives them, without another check.
 */
import type { Fields } from '../../../common/fields'
import { creditSales } from '../../database/schema/credit'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { addInstallment } from '../installment'
import type { CreditPlan } from './terms'

type CreditSaleOf = { id: number; number: string; business_date: string }

/** Books what the customer owes for a sale: the debt, its installments and their receivables. Runs inside the sale. */
export function storeCreditSale(plan: CreditPlan, sale: CreditSaleOf, customer: Fields, stamp: string): number {
  const { db } = state
  const { booklet, installments, approver } = plan
  const customerId = Number(customer.id)
  const prefix = booklet?.standalone ? 'BOL' : 'CAR'
  // Sale 57 of 2026-07-31 gets CAR-20260731-000057, or BOL- in front for a standalone slip. Ids
  // longer than six digits are not cut. Without a booklet the code stays empty.
  const code = booklet ? `${prefix}-${sale.business_date.replaceAll('-', '')}-${String(sale.id).padStart(6, '0')}` : ''
  // Without a booklet, the provider, charge type and interval columns still get the fallbacks
  // below, so booklet_enabled is what tells whether there is one. The plan must hold at least one
  // installment, since the first due date is read from it.
  const creditSaleId = insertRow(db, creditSales, {
    sale_id: sale.id,
    customer_id: customerId,
    principal: plan.principal,
    interest_percent: plan.interestPercent,
    interest_amount: plan.interest,
    total_due: plan.totalDue,
    installments: installments.length,
    first_due_date: installments[0]!.dueDate,
    whatsapp: plan.whatsapp,
    note: plan.note,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    interest_mode: plan.interestMode,
    booklet_enabled: booklet ? 1 : 0,
    booklet_code: code,
    booklet_provider: booklet?.provider ?? 'manual',
    booklet_charge_type: booklet?.chargeType ?? 'pix',
    booklet_status: booklet ? 'pending' : '',
    booklet_interval_days: booklet?.intervalDays ?? 30,
    booklet_created_at: booklet ? stamp : null,
    booklet_settings_json: JSON.stringify(booklet ? { enabled: true, ...booklet } : {}),
    created_at: stamp,
    updated_at: stamp,
  })
  storeInstallments(plan, { creditSaleId, customer, code, number: sale.number, stamp })
  // Adds the total with interest, not just the principal. Rounding in SQL keeps fractions of a
  // cent from building up over many sales.
  statement(db, 'UPDATE customers SET credit_balance = ROUND(credit_balance + ?, 2), updated_at = ? WHERE id = ?').run(
    plan.totalDue,
    stamp,
    customerId,
  )
  audit(approver.id, 'credit.sale_created', {
    saleId: sale.id,
    creditSaleId,
    customerId,
    principal: plan.principal,
    totalDue: plan.totalDue,
    installments: installments.length,
    bookletCode: code,
  })
  return creditSaleId
}

/**
 * What the installments of one sale have in common; code is empty when there is no booklet.
 */
type Owed = { creditSaleId: number; customer: Fields; code: string; number: string; stamp: string }

/** Each installment is a receivable of its own. */
function storeInstallments({ booklet, installments }: CreditPlan, owed: Owed): void {
  const { db } = state
  const { creditSaleId, customer, code, number, stamp } = owed
  // Decides how the receivables are titled and filed. A standalone slip also has a booklet object,
  // so the missing booklet is tested first and standalone only after it.
  const paper = !booklet
    ? { title: `Fiado venda ${number}`, category: 'Fiado / convênio', method: 'Fiado' }
    : booklet.standalone
      ? { title: `Boleto ${code}`, category: 'Boleto bancário', method: 'Boleto' }
      : { title: `Carnê ${code}`, category: 'Carnê', method: 'Carnê' }

  for (const part of installments) {
    const label = `${part.number}/${installments.length}`
    // The receivable carries the same amount and due date as its installment. Its document number
    // is the booklet code, or the sale number where that code is empty.
    const accountId = insertRow(db, accounts, {
      type: 'receivable',
      description: `${paper.title} - parcela ${label}`,
      person: String(customer.name ?? ''),
      amount: part.amount,
      due_date: part.dueDate,
      category: paper.category,
      customer_id: Number(customer.id),
      document_number: code || number,
      installment: label,
      payment_method: paper.method,
      created_at: stamp,
      updated_at: stamp,
    })
    // account_id links the installment to its receivable; storing a payment later uses it to
    // update the payment method and add a note there.
    addInstallment(
      {
        credit_sale_id: creditSaleId,
        installment_number: part.number,
        due_date: part.dueDate,
        interest_amount: part.interest,
        amount: part.amount,
        account_id: accountId,
      },
      stamp,
    )
  }
}
