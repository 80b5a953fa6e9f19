/*
 * Feeds normalizeCustomerDetail broken answers and checks that a complete detail comes out, with
 * the row of the list filling in for the customer.
 */
import { expect, test } from 'vitest'
import { normalizeCustomerDetail } from './normalize'

test('whatever came, the customer can be drawn with what is sound of it', () => {
  const row = { id: 7, name: 'Ana', phone: '31982041176' }
  // The last of these is a record whose fields have the wrong types; it must end as empty as no
  // answer at all.
  for (const answer of [undefined, null, 'x', [], { sales: 'x', customer: 5, debts: {}, dataWarnings: 'x' }]) {
    const detail = normalizeCustomerDetail(answer, row)
    expect(detail).toMatchObject({ customer: row, sales: [], debts: [], totals: {}, partial: false, dataWarnings: [] })
  }
  const detail = normalizeCustomerDetail(
    {
      customer: { name: ' ', email: 'a@b.co' },
      sales: [null, 'x', [], { id: 1, items: 'x', payments: [null, { id: 2 }] }],
      consumptions: [{ id: 3 }],
      partial: 1,
      dataWarnings: ['', 'produtos das compras: x'],
    },
    row,
  )
  // The blank name of the answer wins over "Ana" and is then replaced; the phone, not given,
  // stays.
  expect(detail.customer).toMatchObject({ id: 7, name: 'Cliente sem nome', phone: '31982041176', email: 'a@b.co' })
  expect(detail.sales).toEqual([{ id: 1, items: [], payments: [{ id: 2 }] }])
  expect(detail.consumptions).toEqual([{ id: 3, items: [] }])
  expect([detail.partial, detail.dataWarnings]).toEqual([true, ['produtos das compras: x']])
})
