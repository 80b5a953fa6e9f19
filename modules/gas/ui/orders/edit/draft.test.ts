import { expect, test } from 'vitest'
import type { Order } from '../order'
import { draftOf, totalCents, withProduct, withQuantity } from './draft'

const item = (id: number, product_id: number, name: string, quantity: number, price_cents: number) => ({
  ...{ id, product_id, name, quantity, price_cents },
  ...{ variant_id: 0, variant_name: '', total_cents: quantity * price_cents },
})

const gas = { id: 7, variant_id: 0, name: 'Gás P13', variant_name: '', price: 120 }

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
} as unknown as Order

const shown = (items: ReturnType<typeof draftOf>['items']) => items.map(({ id, quantity }) => [id, quantity])

test('containers follow their product, and lines of the same goods stay apart', () => {
  const draft = draftOf(order)
  expect(totalCents(draft, 100)).toBe(4800 + 1500 + 23_000 + 36_000 + 500 - 100)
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
  const more = withProduct(draft.items, gas as Parameters<typeof withProduct>[1])
  expect(shown(more)).toEqual([
    [1, 1],
    [2, 3],
    [3, 3],
    [4, 3],
  ])
  expect(more[2]!.price).toBe(115)
})
