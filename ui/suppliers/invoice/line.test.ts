/*
 * Checks how edits to one invoice line are sent, what they would do to the stock and which of them
 * outlive a confirmation. The first table runs editOf, the second lays edits over storedLine and
 * passes the result to stockOf, and the last test calls typedSince alone. The shared constants are
 * spread into new objects, never changed, so the cases don't depend on their order.
 */
import { expect, test } from 'vitest'
import type { StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { editOf, stockOf, storedLine, type TypedLine, typedSince } from './line'

/**
 * Linked to product 7 without a variant, ten short and not yet in the stock. With nothing applied,
 * confirming it adds the full 2. The cast allows fields such as variant_name to be left out.
 */
const item = {
  id: 5,
  description: 'SUCO UVA 1L',
  quantity: 2,
  unit_cost: 8.3,
  update_stock: 0,
  stock_applied_quantity: 0,
  product_id: 7,
  variant_id: null,
  product_name: 'Suco de uva',
  product_stock: -10,
  product_active: 1,
  product_deleted_at: null,
  negative_corrected: 0,
} as StoredInvoiceItem
const juice = { productId: 8, variantId: 3, name: 'Suco • 1 L', stock: 4 }

// In the second row unitCost equals the stored 8.3 and drops out. updateStock is sent in every
// row, as a boolean, even when nobody touched it.
test.each<[string, Partial<StoredInvoiceItem>, TypedLine | undefined, object]>([
  ['left out of the stock, it stays out', {}, undefined, { updateStock: false }],
  ['only what was changed', {}, { quantity: 3, unitCost: 8.3, updateStock: 1 }, { quantity: 3, updateStock: true }],
  ['its other goods', {}, { goods: juice }, { productId: 8, variantId: 3, updateStock: false }],
  ['none', {}, { goods: null }, { productId: null, variantId: null, updateStock: false }],
  ['what a reload has brought meanwhile', { quantity: 3 }, { quantity: 3 }, { updateStock: false }],
])('the correction of a line names %s', (_, stored, typed, sent) => {
  expect(editOf({ ...item, ...stored }, typed)).toEqual({ itemId: 5, ...sent })
})

// Adding gives -10 + 2 = -8, while correcting a negative balance sets it to 2, unless that was
// done before. With 2 already applied the difference is 0, so 5 stays 5. Other goods get the full
// quantity: 4 + 2 = 6.
test.each<[string, Partial<StoredInvoiceItem>, TypedLine, 'add' | 'correct_negative', number, boolean]>([
  ['added to what is missing', {}, {}, 'add', -8, false],
  ['in place of what was missing', {}, {}, 'correct_negative', 2, false],
  ['put right once already', { negative_corrected: 1 }, {}, 'correct_negative', -8, false],
  ['there already', { stock_applied_quantity: 2, product_stock: 5 }, {}, 'add', 5, false],
  ['deleted since', { product_active: 0, stock_applied_quantity: 2, product_stock: 0 }, {}, 'add', 0, true],
  ['elsewhere', { stock_applied_quantity: 2 }, { goods: juice }, 'add', 6, false],
  ['not linked', { stock_applied_quantity: 2 }, { goods: null }, 'add', 2, true],
])('two bottles that are %s', (_, stored, typed, mode, after, needsRecovery) => {
  const bottles = { ...item, ...stored }
  const line = { ...storedLine(bottles), updateStock: 1, ...typed }
  expect(stockOf(bottles, line, mode)).toMatchObject({ after, needsRecovery })
})

test('what was typed while a confirmation was on its way is not confirmed by it', () => {
  const sent = { 5: { quantity: 3, goods: juice } }
  const typed = { 5: { quantity: 4, goods: juice, description: 'Suco' }, 6: { quantity: 1 } }
  expect(typedSince(typed, sent)).toEqual({ 5: { quantity: 4, description: 'Suco' }, 6: { quantity: 1 } })
})
