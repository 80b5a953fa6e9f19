import { dayText } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { escapeHtml } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { bold, center } from '../../reports/report-rows'
import { settledBelow } from '../open-balance'
import { type CreditPaymentDetails, creditPaymentDetails, standing } from '../receive/details'
import { centred, noteOf, signatures } from './elements'
import { companyName } from './words'

/** A payment that the customer can be given a receipt for. */
export function receivedPayment(paymentId: unknown): CreditPaymentDetails {
  const payment = creditPaymentDetails(idOf(paymentId))
  if (!payment) throw new Error('Recibo de pagamento não encontrado.')
  // The money went back, or never came in: a paper that says otherwise would be believed.
  if (!statement(state.db, `SELECT 1 FROM credit_payments WHERE id = ? AND ${standing()}`).get(payment.id))
    throw new Error('Este recebimento foi estornado e não tem mais comprovante.')
  return payment
}

/** What a receipt is called by: one number for all payments of a group. */
export const receiptNumberOf = ({ payment_group, receipt_number }: CreditPaymentDetails): string =>
  textOf(payment_group) || receipt_number

/** What is left, or the word that customers want to read. */
export const leftOr = (balance: number, settled = 'QUITADO'): string =>
  balance > settledBelow ? currency(balance) : settled

export const receiptHead = (payment: CreditPaymentDetails): string =>
  centred(
    bold(companyName()),
    escapeHtml(`Recibo ${receiptNumberOf(payment)}`),
    dayText(payment.payment_date) || 'Não informada',
  )

/** What stands below the figures: the note, who took the money, and where both sign. */
export const receiptEnd = (payment: CreditPaymentDetails, assurance: string): string[] => [
  ...noteOf('OBSERVAÇÃO', textOf(payment.note)),
  center('', escapeHtml(`Autorizado por ${textOf(payment.authorized_by_name) || 'Administrador'}`)),
  center(assurance),
  ...signatures(payment.customer_name),
]
