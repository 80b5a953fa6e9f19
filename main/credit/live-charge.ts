import { type Fields, textOf } from '../../common/fields'

export const endedStatuses = [
  'cancelled',
  'canceled',
  'rejected',
  'declined',
  'expired',
  'failed',
  'refunded',
  'reversed',
  'charged_back',
]
export const paidStatuses = ['approved', 'paid', 'accredited']

/** What a provider says of an installment's charge. A code on the shop's own Pix key is known to no provider. */
function isCharged(installment: Fields, except: readonly string[]): boolean {
  const id = textOf(installment.booklet_payment_id)
  const status = textOf(installment.booklet_payment_status).toLowerCase()
  return id !== '' && !id.startsWith('MANUAL-') && !except.includes(status)
}

/** Whether the provider would still collect an installment's bank slip or Pix. */
export const hasLiveCharge = (installment: Fields): boolean =>
  isCharged(installment, [...endedStatuses, ...paidStatuses])

/** Whether the provider would still collect it, or has and keeps the money for the shop. */
export const hasStandingCharge = (installment: Fields): boolean => isCharged(installment, endedStatuses)

export const chargeStandsRefusal =
  'Esta parcela tem uma cobrança no provedor. Confirme o cancelamento ou estorno bancário e atualize a cobrança antes de mudar o status local.'
