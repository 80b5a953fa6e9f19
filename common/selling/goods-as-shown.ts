import { type Fields, positive } from '../fields'
import { roundCurrency, toCents } from '../money'
import { lineTotal, surchargeFactor } from '../pricing/totals'
import { notedPrice } from './edited-sale'

/**
 * A sale's lines at the prices that its customer saw: what was charged on top stands in a line of its own. Each line's share
 * of that is whole cents and the last one took what was left, so the way back misses by some: where the prices that were
 * noted with the lines come to what the goods came to, it was those.
 */
export function goodsAsShown<Item extends Fields>(sale: Fields, items: readonly Item[]): Item[] {
  const factor = surchargeFactor(sale)
  if (factor === 1) return [...items]
  const nearly = items.map(item => ({
    price: positive(item.unit_price ?? item.price) / factor,
    total: roundCurrency(positive(item.total ?? item.line_total) / factor),
  }))
  const mostAway = 1 + items.length / 2
  const noted = items.map((item, at) => {
    const price = notedPrice(item)
    const total = lineTotal(price, item.quantity)
    return Math.abs(toCents(total) - toCents(nearly[at]!.total)) <= mostAway ? { price, total } : nearly[at]!
  })
  const goods = toCents(positive(sale.subtotal) - positive(sale.surcharge_amount))
  const isSame = noted.reduce((cents, { total }) => cents + toCents(total), 0) === goods
  const shown = isSame ? noted : nearly
  return items.map((item, at) => ({ ...item, unit_price: shown[at]!.price, total: shown[at]!.total }))
}
