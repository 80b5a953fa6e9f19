import { type Fields, positive } from '../fields'
import { roundCurrency } from '../money'
import { cents } from '../pricing/rounding'
import { type Adjustment, adjustmentAmount, surchargeFactor } from '../pricing/totals'

/** What stands for the sale's own surcharge and discount where its goods are exchanged by their document. */
export type Overrides = { discount?: number | undefined; additional?: number | undefined }

export type EditedTotals = {
  /** The goods alone. */
  base: number
  surcharge: Adjustment
  gross: number
  discount: number
  total: number
}

/** What a sale comes to with other goods. Surcharge and discount stay as they were agreed, as far as there is room. */
export function editedSaleTotals(sale: Fields, goods: number, { discount, additional }: Overrides = {}): EditedTotals {
  const base = roundCurrency(goods)
  const surcharge = additional === undefined ? ownSurcharge(sale, base) : adjustmentAmount(base, 'fixed', additional)
  const gross = roundCurrency(base + surcharge.amount)
  const given = Math.min(gross, roundCurrency(positive(discount ?? sale.discount)))
  return { base, surcharge, gross, discount: given, total: roundCurrency(gross - given) }
}

function ownSurcharge(sale: Fields, base: number): Adjustment {
  const fixed = sale.surcharge_mode === 'fixed'
  const value = positive(sale.surcharge_value) || positive(fixed ? sale.surcharge_amount : sale.surcharge_percent)
  return adjustmentAmount(base, fixed ? 'fixed' : 'percent', value)
}

/** Of the line's product at that moment, less what it was reduced by. */
export const notedPrice = (item: Fields): number =>
  cents(positive(item.regular_price) - positive(item.promotion_discount) / (positive(item.quantity) || 1))

/**
 * What one cost before the sale's surcharge. A line's share of that was rounded to cents, so the way back is a little off:
 * where the price that was noted with the line leads to the same total, it was that one.
 */
export function priceBeforeSurcharge(sale: Fields, item: Fields): number {
  const factor = surchargeFactor(sale)
  const price = positive(item.unit_price ?? item.price) / factor
  if (factor === 1) return cents(price)
  const quantity = positive(item.quantity) || 1
  const noted = notedPrice(item)
  return Math.abs(noted - price) * quantity < 0.03 ? noted : cents(price)
}
