import { type Fields, textOf } from '../../../common/fields'
import { chargeIdOf, saidOfCharge } from '../../../common/finance/charge'

/* What a provider says of a charge, and what is said of that to the operator. */

export const statusOf = (answer: Fields, otherwise = ''): string => textOf(answer.status).toLowerCase() || otherwise
export const isPaidStatus = (status: unknown): boolean => saidOfCharge(status).is === 'paid'
/** Nobody can pay such a charge any more. */
export const ended = (status: unknown): boolean => saidOfCharge(status).is === 'ended'

export const chargeId = (answer: Fields): string =>
  [answer.paymentId, answer.id, answer.payment_id].map(textOf).find(Boolean) ?? ''
export const chargeAddress = (answer: Fields): string =>
  [answer.paymentUrl, answer.externalResourceUrl, answer.external_resource_url, answer.ticketUrl, answer.ticket_url]
    .map(textOf)
    .find(Boolean) ?? ''

/** The slip that an installment has at its provider; empty for none. It is asked about and never issued again. */
export function legacyId(installment: Fields): string {
  const isPix = textOf(installment.booklet_payment_id) !== '' && installment.booklet_payment_kind !== 'boleto'
  return isPix ? '' : chargeIdOf(installment)
}

/** What the operator should know of a slip; empty when it is there and waits to be paid. */
export function note(answer: Fields): string {
  const message = textOf(answer.message)
  if (message) return message
  if (textOf(answer.statusDetail) === 'rejected_high_risk')
    return 'Boleto recusado pelo Mercado Pago na análise de risco. Confira o cadastro e a conta no provedor; não houve liberação de documento.'
  if (ended(statusOf(answer)))
    return 'Cobrança recusada ou encerrada pelo provedor. A venda foi preservada. Confira a cobrança antes de alterar o recebimento.'
  return chargeAddress(answer) ? '' : 'Documento bancário em preparação. A consulta usa a mesma cobrança.'
}
