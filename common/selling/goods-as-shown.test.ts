/*
 * Builds sales as they are stored with 10 % spread over their lines, and checks that taking the
 * surcharge off again gives each line the price and total from before it.
 */
import { expect, test } from 'vitest'
import { adjustmentAmount, lineTotal, spreadOverLines } from '../pricing/totals'
import { goodsAsShown } from './goods-as-shown'

type Sold = [price: number, quantity: number, regular?: number]

/** As a sale with 10 % on top stores them. */
function stored(goods: readonly Sold[]) {
  const totals = goods.map(([price, quantity]) => lineTotal(price, quantity))
  const { percent, amount } = adjustmentAmount(
    totals.reduce((sum, total) => sum + total, 0),
    'percent',
    10,
  )
  const shares = spreadOverLines(totals, amount)
  const items = goods.map(([price, quantity, regular = price], at) => {
    const total = totals[at]! + shares[at]!
    // For the whole line, since notedPrice divides it by the quantity: 2 sold at 8 instead of 10
    // store 4.
    const promotion_discount = (regular - price) * quantity
    return { quantity, regular_price: regular, promotion_discount, unit_price: total / quantity, total }
  })
  // Starts from the surcharge, because goodsAsShown takes surcharge_amount off the subtotal to
  // learn what the goods came to.
  const subtotal = totals.reduce((sum, total) => sum + total, amount)
  return { sale: { subtotal, surcharge_percent: percent, surcharge_amount: amount }, items }
}

// The last of the 14 lines works back to 12.89, six cents off 12.95 and within the 8 that 1 + 14 /
// 2 allows.
test.each<[string, Sold[]]>([
  ['of which the last took six cents less', Array.from({ length: 14 }, () => [12.95, 1])],
  [
    'weighed',
    [
      [45.9, 0.35],
      [7.99, 2],
    ],
  ],
  [
    'reduced',
    [
      [8, 2, 10],
      [12.95, 1],
    ],
  ],
])('goods %s stand at the prices that the customer saw', (_, goods) => {
  const { sale, items } = stored(goods)
  expect(goodsAsShown(sale, items).map(({ unit_price, total }) => [unit_price, total])).toEqual(
    goods.map(([price, quantity]) => [price, lineTotal(price, quantity)]),
  )
})

test('without noted prices they are worked back, and without a surcharge nothing is', () => {
  const sale = { subtotal: 110, surcharge_percent: 10, surcharge_amount: 10 }
  // Without a regular_price the noted price is 0, too far from 100, so 44 / 1.1 stands.
  const [line] = goodsAsShown(sale, [{ quantity: 2.5, unit_price: 44, total: 110 }])
  expect(line!.total).toBe(100)
  expect(line!.unit_price).toBeCloseTo(40)
  const weighed = { quantity: 0.35, regular_price: 45.9, unit_price: 40, total: 14 }
  expect(goodsAsShown({ subtotal: 14 }, [weighed])).toEqual([weighed])
})
