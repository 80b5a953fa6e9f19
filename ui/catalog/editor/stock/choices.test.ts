import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { changeFiscalType, changeKind, changeUnit } from '../identity/kind'
import { toEditableProduct } from '../product'
import { productChanges } from '../save/changes'
import { othersStock, ownStock } from './source'

const mode = { fashion: false, autoparts: false }
const boxes: Fields = {
  ...toEditableProduct({}, mode, 50),
  id: 4,
  name: 'Camisetas',
  product_type: 'product',
  fiscal_item_type: 'goods',
  unit: 'CX',
  package_unit: 'UN',
  package_quantity: 12,
  recipe_enabled: 0,
  recipe_items_json: '[]',
  stock: 7,
  cost: 5,
  price: 9,
  margin_percent: 40,
  variants: [{ id: 1, name: 'P', active: 0 }],
}
const hamper: Fields = {
  ...boxes,
  product_type: 'kit',
  unit: 'UN',
  package_quantity: 1,
  recipe_enabled: 1,
  recipe_stock_mode: 'manual',
  recipe_items_json: '[{"componentProductId":2,"quantity":3,"unit":"UN"}]',
  variants: [],
}
const cheese: Fields = {
  ...boxes,
  product_type: 'weight',
  unit: 'KG',
  package_unit: 'KG',
  package_quantity: 1,
  scale_code: '0103',
  scale_label_value_type: 'price',
  scale_label_profile: '{"mode":"price"}',
  variants: [],
}

/** As the combo's editor leaves a product whose parts are not chosen yet. */
const emptied = (product: Fields): Fields => ({ ...product, stock: 0, cost: 0, margin_percent: 0 })
const to = (kind: string) => (product: Fields) => changeKind(product, kind)

test.each<[string, Fields, ((product: Fields) => Fields)[]]>([
  ['another source of stock', boxes, [othersStock, emptied, ownStock]],
  ['combos, from the list of kinds', boxes, [to('kit'), emptied, ownStock]],
  ['everything', boxes, [to('kit'), emptied, to('weight'), to('service'), to('meter'), to('product')]],
  ['an own stock', hamper, [ownStock, othersStock]],
  ['the scales', hamper, [to('weight'), to('kit')]],
  ['the scales, of a combo', { ...hamper, product_type: 'product' }, [to('weight'), to('product')]],
  ['an own stock, of a combo', { ...hamper, product_type: 'product' }, [ownStock, othersStock]],
  [
    'services, from the fiscal part',
    boxes,
    [product => changeFiscalType(product, 'service'), product => changeFiscalType(product, 'goods')],
  ],
  ['a combo and the scales', boxes, [othersStock, emptied, to('weight'), to('product')]],
  ['counted goods', cheese, [to('product'), to('weight')]],
])('a look at %s changes nothing', (_, product, looks) => {
  const looked = looks.reduce((now, look) => look(now), product)
  expect(productChanges(product, looked, mode).data).toEqual({})
})

test.each([
  ['a stock of its own', ownStock, 'product'],
  ['the scales', to('weight'), 'weight'],
])('a combo that gets %s begins with none', (_, change, product_type) => {
  expect(change(hamper)).toMatchObject({ stock: 0, recipe_enabled: 0, product_type })
})

test.each<[string, Fields, string, Fields]>([
  [
    'weighed goods that are counted now',
    cheese,
    'product',
    { unit: 'UN', package_unit: 'UN', scale_code: '', scale_label_value_type: 'auto', scale_label_profile: '' },
  ],
  ['a box that becomes a kit', { product_type: 'product', unit: 'CX' }, 'kit', { unit: 'CX', recipe_enabled: 1 }],
  ['a service', { product_type: 'product', unit: 'CX' }, 'service', { unit: 'SERV', fiscal_item_type: 'service' }],
  ['sizes on the scales', boxes, 'weight', { unit: 'KG', package_unit: 'KG', package_quantity: 1, variants: [] }],
])('%s', (_, product, kind, fields) => {
  expect(changeKind(product, kind)).toMatchObject(fields)
})

test('what was sold by the metre is counted goods in any other unit', () => {
  const rope = { ...boxes, product_type: 'meter', unit: 'M', package_unit: 'M', package_quantity: 1, variants: [] }
  expect(productChanges(rope, changeUnit(rope, 'UN'), mode).data).toEqual({
    product_type: 'product',
    unit: 'UN',
    package_unit: 'UN',
  })
})
