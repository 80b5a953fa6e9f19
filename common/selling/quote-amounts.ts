import { type Fields, positive } from '../fields'
import { roundCurrency } from '../money'
import { lineTotal } from '../pricing/totals'

/* What a proposal comes to, in cents at every step: the screen shows it by these rules, and the save stores it by them. */

export type DiscountKind = 'fixed' | 'percent'

export const discountKind = (value: unknown): DiscountKind => (value === 'percent' ? 'percent' : 'fixed')

/** What a discount takes off, never more than there is. */
function discountOn(amount: number, kind: unknown, value: unknown): number {
  const asked = positive(value)
  return roundCurrency(
    Math.min(amount, discountKind(kind) === 'percent' ? (amount * Math.min(100, asked)) / 100 : asked),
  )
}

export type QuoteLineAmounts = { gross: number; discountAmount: number; lineTotal: number }

export function quoteLineAmounts({ quantity, unitPrice, discountType, discountValue }: Fields): QuoteLineAmounts {
  const gross = lineTotal(positive(unitPrice), positive(quantity))
  const discountAmount = discountOn(gross, discountType, discountValue)
  return { gross, discountAmount, lineTotal: roundCurrency(gross - discountAmount) }
}

const sum = (amounts: readonly number[]) => roundCurrency(amounts.reduce((total, amount) => total + amount, 0))

type PricedLine = Pick<QuoteLineAmounts, 'gross' | 'discountAmount'> & { quantity: number; listPrice: number }

/** All lines together; a line's discount ends at its own price, the quote's at what is left of them. */
export function quoteAmounts(
  lines: readonly PricedLine[],
  { discountType, discountValue, additional }: { discountType: unknown; discountValue: unknown; additional: unknown },
) {
  const subtotal = sum(lines.map(line => line.gross))
  const itemDiscount = sum(lines.map(line => line.discountAmount))
  const net = roundCurrency(subtotal - itemDiscount)
  const globalDiscount = discountOn(net, discountType, discountValue)
  const more = roundCurrency(positive(additional))
  return {
    listSubtotal: sum(lines.map(line => line.listPrice * line.quantity)),
    subtotal,
    itemDiscount,
    globalDiscount,
    discount: roundCurrency(itemDiscount + globalDiscount),
    additional: more,
    total: positive(roundCurrency(net - globalDiscount + more)),
  }
}
