import { type Fields, textOf } from '../../../common/fields'
import { endedStatuses, paidStatuses } from '../live-charge'

/* What a provider says of a charge, and what is said of that to the operator. */

export const statusOf = (answer: Fields, otherwise = ''): string => textOf(answer.status).toLowerCase() || otherwise
export const isPaidStatus = (status: string): boolean => paidStatuses.includes(status)
/** Nobody can pay such a charge any more. */
export const ended = (status: string): boolean => endedStatuses.includes(status)

export const chargeId = (answer: Fields): string =>
  [answer.paymentId, answer.id, answer.payment_id].map(textOf).find(Boolean) ?? ''
export const chargeAddress = (answer: Fields): string =>
  [answer.paymentUrl, answer.externalResourceUrl, answer.external_resource_url, answer.ticketUrl, answer.ticket_url]
    .map(textOf)
    .find(Boolean) ?? ''

const undocumented = /^O Mercado Pago criou o boleto (\d+), mas não devolveu o link do documento\./

/**
 * The slip that an installment has at its provider; empty for none. Some were stored by a sentence alone. Such a slip is
 * asked about and never issued again.
 */
export function legacyId(installment: Fields): string {
  const id = textOf(installment.booklet_payment_id)
  if (id) return installment.booklet_payment_kind === 'boleto' ? id : ''
  return undocumented.exec(textOf(installment.booklet_admin_note))?.[1] ?? ''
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
