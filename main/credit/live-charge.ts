import type { Fields } from '../../common/fields'
import { chargeOf } from '../../common/finance/charge'

/** Whether the provider would still collect an installment's bank slip or Pix. */
export const hasLiveCharge = (installment: Fields): boolean => chargeOf(installment).is === 'payable'

/** Whether the provider would still collect it, or has and keeps the money for the shop. */
export const hasStandingCharge = (installment: Fields): boolean =>
  ['payable', 'paid'].includes(chargeOf(installment).is)

export const chargeStandsRefusal =
  'Esta parcela tem uma cobrança no provedor. Confirme o cancelamento ou estorno bancário e atualize a cobrança antes de mudar o status local.'
