/*
 * Checks the two plain transformations of a product record, without opening a shop: what the kind
 * of a product settles about its other fields, and how a form's fields turn into columns. The
 * first is a table of name, given fields and the fields expected afterwards.
 */
import { expect, test } from 'vitest'
import { normalizeProductMeasurement, productColumns } from './rules'

// In the box case no package price is given, so it becomes 12 × 2.5 = 30, and the missing package
// name becomes CX.
test.each<[string, object, object]>([
  ['metres make a metre product', { product_type: 'service', unit: 'm' }, { product_type: 'meter', unit: 'M' }],
  [
    'weighed goods are kilograms with a plain scale code',
    { product_type: 'weight', unit: 'G', scale_code: '20-00123x', quantity_price_value: 5 },
    { unit: 'KG', package_unit: 'KG', scale_code: '2000123', quantity_price_value: 5, quantity_price_enabled: 0 },
  ],
  ['counted goods have no kilograms', { unit: 'KG', scale_code: '12' }, { unit: 'UN', scale_code: '' }],
  [
    'a service has no stock',
    { product_type: 'service', stock: 4, lot_control: 1 },
    { unit: 'SERV', stock: 0, fiscal_item_type: 'service', lot_control: 0 },
  ],
  ['goods are no service', { fiscal_item_type: 'SERVICE' }, { fiscal_item_type: 'goods', product_type: 'product' }],
  [
    'a box is priced by its units',
    { fraction_sale_enabled: '1', sale_unit_price: 2.5, package_quantity: 12, package_unit: 'un', recipe_enabled: 1 },
    { price: 2.5, unit: 'UN', sale_package_price: 30, sale_package_unit: 'CX', recipe_enabled: 0 },
  ],
  [
    'a promotion must be cheaper',
    { price: 10, promotion_price: 10, promotion_enabled: 1, quantity_price_mode: 'DISCOUNT' },
    { promotion_enabled: 0, quantity_price_mode: 'discount' },
  ],
  [
    'lists are lists and flags are flags',
    { storefront_gallery_json: '{"a":1}', recipe_items_json: [{ id: 1 }], storefront_published: 'true' },
    { storefront_gallery_json: '[]', recipe_items_json: '[{"id":1}]', storefront_published: 0 },
  ],
  ['a container needs a product', { returnable_enabled: 1 }, { returnable_enabled: 0 }],
])('%s', (_, given, stored) => {
  // The function changes the record it gets, so it works on a copy and leaves the table as
  // written.
  expect(normalizeProductMeasurement({ ...given })).toMatchObject(stored)
})

test('a form’s fields become columns', () => {
  // The id and the variants must vanish, and each emptied field shows another outcome: null, an
  // empty text or 0.
  const form = {
    id: 5,
    name: 'Pão',
    price: '9,90',
    active: true,
    supplier_id: '',
    barcode: '',
    variants: [],
    cost: null,
  }
  expect(productColumns(form)).toEqual({ name: 'Pão', price: 9.9, active: 1, supplier_id: null, barcode: '', cost: 0 })
})
