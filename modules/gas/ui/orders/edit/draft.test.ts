/*
 * Checks how a draft's lines change together: a container with its product, the total with both,
 * and the answer on who pays with what is left. One stored order is the start of each test, and
 * `draftOf` turns it into lines in reais. The functions return new lists, so later steps take
 * their lines from the list that they change.
 */
import { expect, test } from 'vitest'
import type { OrderProduct } from '../../../main/orders/products'
import type { Order } from '../order'
import { draftOf, goodsOf, totalOf, withContainers, without, withProduct, withQuantity } from './draft'

/**
 * Prices are in cents, as an order holds them: 2 at 11500 make a total of 23000.
 */
const item = (id: number, product_id: number, name: string, quantity: number, price_cents: number) => ({
  ...{ id, product_id, name, quantity, price_cents },
  ...{ variant_id: 0, variant_name: '', total_cents: quantity * price_cents },
})

/**
 * The same product as the order's third line, but at 120 instead of 115, so that the agreed price
 * can be told from the catalog's.
 */
const gas = { id: 7, variant_id: 0, name: 'Gás P13', variant_name: '', price: 120 } as OrderProduct
/**
 * Not in the order, so it becomes a new line with the key 'new 9 0'.
 */
const gallon = {
  ...gas,
  id: 9,
  name: 'Galão',
  price: 20,
  container: { name: 'Vasilhame 20 L', price: 25, perPiece: 1 },
}

/** Water by the box and loose, and gas in a container that the customer did not bring. */
const order = {
  items: [
    item(1, 5, 'Água', 1, 4800),
    item(2, 5, 'Água', 3, 500),
    item(3, 7, 'Gás P13', 2, 11_500),
    item(4, 8, 'Vasilhame', 2, 18_000),
  ],
  checkout_json: JSON.stringify({
    items: [
      { id: 5, line_key: 'a' },
      { id: 5, line_key: 'b' },
      { id: 7, line_key: 'c' },
      { id: 8, line_key: 'returnable-charge:c', returnable_source_line_key: 'c' },
    ],
  }),
  scheduled_at: '',
  fee_cents: 500,
  subtotal_cents: 65_300,
  discount_cents: 100,
} as unknown as Order

/**
 * A new line would show up with an undefined id.
 */
const shown = (items: ReturnType<typeof draftOf>['items']) => items.map(({ id, quantity }) => [id, quantity])

test('containers follow their product, and lines of the same goods stay apart', () => {
  const draft = draftOf(order)
  expect(totalOf(order, draft)).toBe(48 + 15 + 230 + 360 + 5 - 1)
  // Taken from the draft itself, because `withQuantity` looks for the same object and not for an
  // equal one.
  const [, loose, cylinders] = draft.items
  expect(shown(withQuantity(draft.items, loose!, 4))).toEqual([
    [1, 1],
    [2, 4],
    [3, 2],
    [4, 2],
  ])
  expect(shown(withQuantity(draft.items, cylinders!, 0))).toEqual([
    [1, 1],
    [2, 3],
  ])
  // One more costs what was agreed, not what the catalog asks now.
  const more = withProduct(draft, gas)
  // Two cylinders with two containers make one per piece, so the third cylinder brings a third
  // container.
  expect(shown(more)).toEqual([
    [1, 1],
    [2, 3],
    [3, 3],
    [4, 3],
  ])
  expect(more[2]!.price).toBe(115)
})

test('what is added costs no container before somebody says so, and each can be taken out', () => {
  const draft = draftOf(order)
  // The draft has no answer yet, so only the gallon's 20 are added and no line for its container.
  const added = withProduct(draft, gallon)
  const total = (items: typeof added) => totalOf(order, { ...draft, items })
  const before = totalOf(order, draft)
  expect(total(added)).toBe(before + 20)
  const paid = withContainers(added, 'paid')
  // Paid, one gallon costs 20 + 25 = 45, and two cost 40 + 50 = 90. Index 4 is the gallon, right
  // after the order's four lines.
  expect([total(paid), total(withQuantity(paid, paid[4]!, 2)), total(withContainers(paid, 'unpaid'))]).toEqual([
    before + 45,
    before + 90,
    before + 20,
  ])
  // The cylinders' containers come back after all.
  expect(goodsOf(withQuantity(paid, paid[3]!, 0)).map(({ withContainer }) => withContainer)).toEqual([
    ...[false, false, false],
    true,
  ])
})

test('whoever takes the last container that was added out pays for none any more', () => {
  const draft = { ...draftOf(order), containers: 'paid' as const }
  const soda = { ...gallon, id: 10, name: 'Refrigerante' }
  const first = { ...draft, items: withProduct(draft, gallon) }
  const both = { ...first, items: withProduct(first, soda) }
  // The container that the order had already names 'c' and is left out. What remains is the
  // gallon's, then the soda's.
  const [soonOut, lastOut] = both.items.filter(({ charge }) => charge?.of.startsWith('new'))
  const one = without(both, soonOut!)
  // The soda's container is still on the bill, so the answer stands.
  expect(one.containers).toBe('paid')
  // Both products are still there but neither has a container line, which turns the answer round.
  expect(without(one, lastOut!).containers).toBe('unpaid')
  // With the product itself the question goes, and the answer waits for the next one.
  expect(without(first, first.items.find(({ container }) => container)!).containers).toBe('paid')
})
