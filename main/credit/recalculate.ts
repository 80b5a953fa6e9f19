import { roundCurrency, toCents } from '../../common/money'
import { creditSales } from '../database/schema/credit'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import { refreshCustomerCreditBalance } from './customer-balance'
import { syncCreditDebtReminder } from './debts/reminder'
import { type MirroredDebt, type MirroredInstallment, mirrorInstallments } from './mirror'
import { isOwed, openBalance } from './open-balance'
import { releasePaidNotes } from './paid-notes'
import type { CreditInstallmentRow, CreditSaleRow } from './rows'
import { syncCreditCommerce } from './status/commerce'

export type CreditSaleState = {
  principal: number
  interest: number
  totalDue: number
  installments: number
  status: 'open' | 'paid'
  customerBalance: number
}

/** Of the many columns of both, those that are summed up: thousands of debts are, when they come in with a spreadsheet. */
type Summed = MirroredDebt &
  Pick<CreditSaleRow, 'principal' | 'agreement_total_installments' | 'agreement_paid_installments'>
type SummedInstallment = MirroredInstallment & Pick<CreditInstallmentRow, 'principal_amount' | 'interest_amount'>

const summedDebt = `
  SELECT id, sale_id, source, principal, booklet_enabled, booklet_code, agreement_total_installments, agreement_paid_installments
  FROM credit_sales WHERE id = ?`
const summedInstallments = `
  SELECT account_id, installment_number, due_date, principal_amount, interest_amount, amount, paid_amount, status, paid_at
  FROM credit_installments WHERE credit_sale_id = ? ORDER BY installment_number, id`

/**
 * Sums a debt up from its installments and carries the result to everything that shows it. Whoever changed one of them
 * calls it at the end, inside the same transaction. It never says "cancelled": who cancels a debt says so afterwards.
 */
export function recalculateCreditSaleState(creditSaleId: number, customerId: number, stamp = now()): CreditSaleState {
  const { db } = state
  const credit = statement<Summed>(db, summedDebt).get(creditSaleId)
  if (!credit) throw new Error('Dívida não encontrada. Atualize a tela.')
  const installments = statement<SummedInstallment>(db, summedInstallments).all(creditSaleId)

  const sums = sumUp(credit, installments)
  updateRow(db, creditSales, creditSaleId, { ...sums, ...agreementOf(credit, installments), updated_at: stamp })
  mirrorInstallments(credit, installments, sums.installments, stamp)
  const customerBalance = refreshCustomerCreditBalance(customerId, stamp)
  syncCreditCommerce(credit.sale_id, stamp)
  if (toCents(sums.principal) !== toCents(credit.principal)) tellAnew(credit.sale_id, stamp)
  if (sums.status === 'paid') releasePaidNotes()
  syncCreditDebtReminder(creditSaleId, stamp)
  return {
    principal: sums.principal,
    interest: sums.interest_amount,
    totalDue: sums.total_due,
    installments: sums.installments,
    status: sums.status,
    customerBalance,
  }
}

/** Other registers know what is owed from the sale alone. What comes in tells it by itself; interest waits for that. */
const tellAnew = (saleId: number, stamp: string) =>
  statement(state.db, 'UPDATE sales SET synced_at = NULL, updated_at = ? WHERE id = ?').run(stamp, saleId)

function sumUp(credit: Summed, installments: readonly SummedInstallment[]) {
  const active = installments.filter(({ status }) => status !== 'cancelled')
  const sum = (column: 'principal_amount' | 'interest_amount' | 'amount') =>
    roundCurrency(active.reduce((total, installment) => total + installment[column], 0))
  const next = active.find(isUnpaid) ?? active[0]
  return {
    principal: sum('principal_amount'),
    interest_amount: sum('interest_amount'),
    total_due: sum('amount'),
    installments: Math.max(
      1,
      active.length,
      credit.agreement_total_installments,
      ...active.map(({ installment_number }) => installment_number),
    ),
    first_due_date: next?.due_date ?? businessDate(),
    status: active.length && !active.some(isOwed) ? ('paid' as const) : ('open' as const),
  }
}

const isUnpaid = ({ status }: SummedInstallment) => status === 'open' || status === 'overdue'

/** What was agreed about a debt that no sale here made moves on with every payment. */
function agreementOf(credit: Summed, installments: readonly SummedInstallment[]) {
  if (!['imported', 'manual_debt'].includes(credit.source)) return {}
  const next = installments.find(isUnpaid)
  const paid = installments.filter(({ status }) => status === 'paid')
  return {
    agreement_next_due_date: next?.due_date ?? '',
    agreement_installment_amount: next ? openBalance(next) : 0,
    agreement_paid_installments: Math.max(
      credit.agreement_paid_installments,
      ...paid.map(({ installment_number }) => installment_number),
    ),
  }
}
