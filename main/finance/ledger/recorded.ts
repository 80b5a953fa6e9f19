import { parseDateOnly } from '../../../common/dates'
import type { Account } from '../../../common/finance/ledger'
import { roundCurrency } from '../../../common/money'
import { isStoreCredit } from '../../credit/loose-receivables'
import { accountPayments } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { dayOf } from '../dashboard/movements'

/** Whose change it is. Somebody at a phone has no id here. */
export type ChangedBy = { id: number | null; name: string }

/** An entry as it is before it is changed, and who changes it. */
export type EntryChange = {
  entry: Account
  approver: ChangedBy
  stamp: string
  /** How money moves with this change, where it does. */
  method?: string
}

/** An entry may have come with money already paid. From now on a payment stands for it, on the day that it counted for. */
export function recordWhatWasPaid(change: EntryChange): void {
  const { id, type, payment_method, paid_at, created_at, paid_amount } = change.entry
  const paid = roundCurrency(Math.max(0, paid_amount))
  const recorded = statement<{ count: number; total: number }>(
    state.db,
    'SELECT count(*) AS count, total(amount) AS total FROM account_payments WHERE account_id = ?',
  ).get(id)!
  const adjustment = roundCurrency(paid - recorded.total)
  if (!adjustment) return
  const paymentDate = parseDateOnly(dayOf((!recorded.count && paid_at) || created_at)) || businessDate()
  const adjustmentPaymentId = addPayment(change, adjustment, {
    // Of store credit it is a sale of the register that received it.
    receipt_number: isStoreCredit(change.entry) ? bookedElsewhere : '',
    payment_date: paymentDate,
    payment_method: payment_method || change.method || 'Ajuste administrativo',
    note: 'Ajuste auditável do saldo histórico antes da alteração de status',
  })
  audit(change.approver.id, 'finance.payment_ledger_adjusted', {
    accountId: id,
    accountType: type,
    adjustmentPaymentId,
    previousLedgerTotal: roundCurrency(recorded.total),
    expectedPaidAmount: paid,
    adjustment,
    paymentDate,
  })
}

const bookedElsewhere = 'outro caixa'

type Payment = { payment_date: string; payment_method: string; note: string; receipt_number?: string }

export const addPayment = ({ entry, approver, stamp }: EntryChange, amount: number, payment: Payment): number =>
  insertRow(state.db, accountPayments, {
    account_id: entry.id,
    amount,
    ...payment,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    created_at: stamp,
  })
