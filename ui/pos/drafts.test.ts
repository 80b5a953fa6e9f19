import { expect, test } from 'vitest'
import type { CartLine } from '../../common/selling/sale'
import { createSaleTab, normalizeSaleDraft, normalizeSaleTabs, saleTabLabel } from './drafts'
import type { SaleDraft } from './types'

const quantityOf = (line: Partial<CartLine>) => normalizeSaleDraft({ cart: [line] }).cart[0]!.quantity

test('whatever was stored becomes a whole draft', () => {
  expect(normalizeSaleDraft(null)).toMatchObject({ cart: [], fulfillmentType: 'in_store', documentType: 'non_fiscal' })
  const odd = {
    tableId: 7,
    fulfillmentType: 'delivery',
    documentType: 'x',
    surchargeLabel: ` ${'a'.repeat(99)}`,
    discount: -1,
  }
  const draft = normalizeSaleDraft(odd)
  expect(draft).toMatchObject({ tableId: '7', fulfillmentType: 'table', documentType: 'non_fiscal', discount: 0 })
  expect(draft.surchargeLabel).toHaveLength(80)
})

test.each([
  ['a litre and a half stays', { quantity: 1.5, unit: 'L' }, 1.5],
  ['no piece is one', { quantity: 0 }, 1],
  ['weights have grams', { quantity: 0.33349, unit: 'KG' }, 0.333],
  ['no weight is nothing', { quantity: 0, unit: 'M' }, 0.001],
  ['agreed amounts stay', { quantity: 2.5, quote_item_id: 4 }, 2.5],
  ['containers follow their product', { quantity: 1.5, returnable_charge: 1 as const }, 1.5],
])('%s', (_, line, quantity) => {
  expect(quantityOf(line)).toBe(quantity)
})

test('no two lines share a key', () => {
  const cart = [{ line_key: 'a' }, { line_key: 'a' }, { line_key: 'a', table_item_id: 9 }]
  expect(normalizeSaleDraft({ cart }).cart.map(line => line.line_key)).toEqual([
    'a',
    'a:duplicate:1:1',
    'a:duplicate:9:2',
  ])
})

test('a table has one tab, the one written last; the others are numbered again', () => {
  const tab = (number: number, draft: Partial<SaleDraft>) => {
    const made = createSaleTab(number)
    return { ...made, draft: { ...made.draft, ...draft } }
  }
  const tabs = normalizeSaleTabs([
    tab(4, { tableId: '7', updatedAt: '1' }),
    tab(5, {}),
    tab(6, { tableId: '7', tableName: 'Varanda', updatedAt: '2' }),
    tab(9, { customer: { name: 'Ana' } }),
  ])
  expect(tabs.map(({ number, label }) => [number, label])).toEqual([
    [1, 'Venda 1'],
    [2, 'Varanda'],
    [3, 'Ana'],
  ])
  expect(saleTabLabel({ ...tabs[0]!, sourceLabel: 'Orçamento 12' })).toBe('Orçamento 12')
})
