import { roundCurrency } from '../../../common/money'
import { methodDiscount } from '../../../common/pricing/method-fees'
import { discountOnPart } from '../../../common/selling/quote-line'

/** What an order's discount is made of, as it was agreed. */
export type AgreedDiscount = {
  /** In reais, such as somebody allowed with a PIN. */
  sum: number
  /** What the way of paying takes off by itself. */
  discount_percent: number
  discount_fixed: number
}

export const allowedSum = (sum: number): AgreedDiscount => ({ sum, discount_percent: 0, discount_fixed: 0 })

type Changed = { subtotal_cents: number; discount_cents: number; agreed?: AgreedDiscount }

/**
 * What an order comes to with other goods or another fee, in reais: its form shows what will be stored. The percentage of
 * the way of paying follows the goods; a sum was allowed for those of then, and only becomes less with them.
 */
export function changedSums(
  { subtotal_cents, discount_cents, agreed = allowedSum(discount_cents / 100) }: Changed,
  subtotal: number,
  fee: number,
) {
  const gross = roundCurrency(subtotal + fee)
  const sum = Math.min(gross, discountOnPart(agreed.sum, subtotal_cents / 100, subtotal))
  const discount = roundCurrency(sum + methodDiscount(agreed, roundCurrency(gross - sum)))
  return { subtotal, fee, discount, total: roundCurrency(gross - discount), agreed: { ...agreed, sum } }
}
