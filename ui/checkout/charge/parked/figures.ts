import { currency, roundCurrency } from '../../../../common/money'
import { isConfirmed } from '../../../pos/figures'
import { kindOf } from '../../../pos/payments/parked-kind'
import type { ParkedCharge } from '../../../pos/types'
import { chargeAmount, elapsed } from '../steps'

export const longKindOf = (charge: ParkedCharge): string =>
  charge.type === 'pix' && !charge.manualWithoutQr ? 'PIX Checkout automático' : kindOf(charge)

/** What a charge in the background is shown with. */
export function parkedChargeFigures(charge: ParkedCharge, now: number) {
  const since = Date.parse(charge.parkedAt) || charge.startedAt || now
  return { amount: currency(chargeAmount(charge)), waiting: elapsed(since, now) }
}

/** What the customer has paid of the sale in other ways. */
export const paidBeside = ({ payments, index }: ParkedCharge): number =>
  roundCurrency(payments.reduce((sum, row, at) => (at !== index && isConfirmed(row) ? sum + row.amount : sum), 0))
