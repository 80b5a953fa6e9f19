import { toCents } from '../../../common/money'
import { creditSales } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { installmentsOf, type StoredCredit } from '../status/credit-sale'
import { syncCreditDebtReminder } from './reminder'
import { type Agreement, rebuildImportedDebtSchedule } from './schedule'
import { storeDebt } from './store'

/** What a row of a sheet says that a customer owes, and what was agreed about it. */
export type ImportedDebt = {
  /** Who the row is about: the same from one import to the next. */
  importKey: string
  debtAmount: number
  /** Empty where the sheet doesn't say, as all that follows; a number is 0. */
  externalReference: string
  nextDueDate: string
  totalInstallments: number
  paidInstallments: number
  installmentAmount: number
  note: string
}

export type ImportedDebtResult = { created: boolean; updated: boolean; closed: boolean; creditSaleId: number | '' }

/** Brings the debt that a customer has from another program up to date. Part of the import's transaction. */
export function upsertImportedCustomerDebt(customerId: number, debt: ImportedDebt, stamp: string): ImportedDebtResult {
  const known = statement<StoredCredit>(
    state.db,
    `SELECT * FROM credit_sales WHERE import_key = ? AND source = 'imported' AND customer_id = ?
     ORDER BY id DESC LIMIT 1`,
  ).get(debt.importKey, customerId)
  const amount = toCents(Math.max(0, debt.debtAmount)) / 100
  const result = { created: false, updated: false, closed: false }
  if (!known && !amount) return { ...result, creditSaleId: '' }
  // Whatever was paid or agreed here since is newer than a sheet that comes again.
  if (known?.last_imported_terms === termsOf(debt) && toCents(known.last_imported_balance) === toCents(amount))
    return { ...result, creditSaleId: known.id }
  const agreement = agreementOf(debt, known)
  if (!known) {
    const { creditSaleId } = storeDebt(
      {
        source: 'imported',
        customerId,
        amount,
        importKey: debt.importKey,
        reference: debt.externalReference,
        importedTerms: termsOf(debt),
        note: debt.note || 'Dívida importada de planilha.',
        agreement,
        approver: { id: null, name: 'Importação' },
      },
      stamp,
    )
    return { ...result, created: true, creditSaleId }
  }

  const updated = !standsAs(known, amount, agreement)
  const told = remember(known, { ...debt, debtAmount: amount }, stamp)
  if (updated) rebuildImportedDebtSchedule(told, amount, agreement, stamp)
  return { ...result, updated, closed: !amount && known.last_imported_balance > 0, creditSaleId: known.id }
}

const termsOf = (debt: ImportedDebt): string =>
  JSON.stringify([
    debt.externalReference,
    debt.nextDueDate,
    debt.totalInstallments,
    debt.paidInstallments,
    debt.installmentAmount,
    debt.note,
  ])

/** What the sheet leaves out stays as it was agreed. Of a balance there is an installment to pay, whatever it says. */
function agreementOf(debt: ImportedDebt, known?: StoredCredit): Agreement {
  const paidInstallments = debt.paidInstallments || known?.agreement_paid_installments || 0
  const total = debt.totalInstallments || known?.agreement_total_installments || 1
  return {
    nextDueDate: debt.nextDueDate || known?.agreement_next_due_date || businessDate(),
    totalInstallments: Math.max(paidInstallments + 1, total),
    paidInstallments,
    installmentAmount: debt.installmentAmount,
    note: debt.note || known?.agreement_note || '',
  }
}

/**
 * Whether the sheet says what it said the last time. If something was paid here since, it is older than the payment: its
 * balance and its days must not come back.
 */
function standsAs(known: StoredCredit, amount: number, agreed: Agreement): boolean {
  if (toCents(known.last_imported_balance) !== toCents(amount)) return false
  const open = installmentsOf(known.id).reduce(
    (sum, { status, principal_amount, paid_amount }) =>
      ['open', 'overdue'].includes(status) ? sum + principal_amount - paid_amount : sum,
    0,
  )
  if (toCents(open) < toCents(amount) || (!amount && !toCents(open))) return true
  const paid = known.agreement_paid_installments
  return (
    known.agreement_next_due_date === agreed.nextDueDate &&
    Math.max(paid + 1, known.agreement_total_installments) === agreed.totalInstallments &&
    paid === agreed.paidInstallments
  )
}

/** A sheet that says nothing new writes nothing. */
function remember(known: StoredCredit, debt: ImportedDebt, stamp: string): StoredCredit {
  const said = {
    external_reference: debt.externalReference || known.external_reference,
    last_imported_balance: debt.debtAmount,
    last_imported_terms: termsOf(debt),
    agreement_note: debt.note || known.agreement_note,
  }
  if (Object.entries(said).every(([column, value]) => known[column as keyof StoredCredit] === value)) return known
  updateRow(state.db, creditSales, known.id, { ...said, updated_at: stamp })
  syncCreditDebtReminder(known.id, stamp)
  return { ...known, ...said }
}
