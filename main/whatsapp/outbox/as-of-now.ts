import type { Fields } from '../../../common/fields'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { companyWhatsappCreditContextBySale } from '../credit-sale-message'
import type { CompanyMessage } from '../notify-company'
import { accountNow, installmentNow } from '../reminders/due'

/** A message as it would be written now: while it waited, its sale may have been corrected, or a part of the debt paid. */
export const asOfNow = (message: CompanyMessage): CompanyMessage => ({
  ...message,
  context: contextNow(message) ?? message.context,
})

function contextNow(message: CompanyMessage): Fields | undefined {
  const { localAccountId, localCreditSaleId, localInstallmentId, localPaymentId, reminderDate } = message
  if (localInstallmentId) return installmentNow(localInstallmentId, businessDate())
  if (localAccountId && reminderDate) return accountNow(localAccountId, businessDate())
  // A payment's receipt says what was left after that payment.
  if (!localCreditSaleId || localPaymentId) return undefined
  const sale = statement<number>(state.db, 'SELECT sale_id FROM credit_sales WHERE id = ?')
    .pluck()
    .get(localCreditSaleId)
  return sale ? companyWhatsappCreditContextBySale(sale)?.context : undefined
}
