import { creditPaymentGroupState } from '../../credit/customer-debt/group'
import { owed } from '../../credit/open-balance'
import { creditPaymentDetails, wasTakenBack } from '../../credit/receive/details'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { CompanyMessage } from '../notify-company'

const found = (sql: string, id: number): boolean => statement(state.db, sql).get(id) !== undefined

/** Whether what a message says still holds: who has paid isn't reminded, and who gave the goods back isn't thanked. */
export function isStillTrue(message: CompanyMessage): boolean {
  const { event, phone, reminderDate, localCreditSaleId, localPaymentId, localInstallmentId, localAccountId } = message
  if (reminderDate && reminderDate !== businessDate()) return false
  if (
    localCreditSaleId &&
    !found("SELECT 1 FROM credit_sales WHERE id = ? AND status <> 'cancelled'", localCreditSaleId)
  )
    return false
  if (localPaymentId && wentBack(localPaymentId)) return false
  if (localInstallmentId && !found(installmentDue, localInstallmentId)) return false
  // The shop's bills are nobody's business but the owner's, whose number was perhaps mistyped.
  if (event === 'account_payable' && phone !== getSetting('whatsapp_finance_owner_phone')) return false
  if (!localAccountId) return true
  return reminderDate
    ? getSetting('whatsapp_accounts_reminders_enabled') === '1' && found(accountDue, localAccountId)
    : found('SELECT 1 FROM accounts WHERE id = ? AND paid_amount > 0.004', localAccountId)
}

/** Of a receipt for several debts, any part: its sums no longer hold. */
const wentBack = (paymentId: number): boolean =>
  wasTakenBack(paymentId) ||
  creditPaymentGroupState(creditPaymentDetails(paymentId))?.allocations.some(({ takenBack }) => takenBack) === true

const installmentDue = `SELECT 1 FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
  WHERE i.id = ? AND ${owed('i.')} AND c.status <> 'cancelled' AND c.reminder_enabled <> 0`

/** Of the ledger: bills to pay, and what customers owe besides store credit. */
export const accountOwed = (account = '') =>
  `${account}status IN ('open', 'overdue') AND COALESCE(${account}deleted_at, '') = ''
   AND ${account}amount - COALESCE(${account}paid_amount, 0) > 0.004`

const accountDue = `SELECT 1 FROM accounts WHERE id = ? AND ${accountOwed()}`
