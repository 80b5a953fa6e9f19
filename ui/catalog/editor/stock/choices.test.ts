import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { changeKind } from '../identity/kind'
import { othersStock, ownStock } from './source'

const blouse: Fields = {
  product_type: 'product',
  unit: 'CX',
  package_unit: 'UN',
  package_quantity: 12,
  recipe_enabled: 0,
  recipe_items_json: '[]',
  stock: 7,
  cost: 5,
  margin_percent: 40,
  variants: [{ id: 1, name: 'P' }],
}

test('a look at another source of stock changes nothing', () => {
  const looked = ownStock(othersStock(blouse))
  expect(looked).toMatchObject(blouse)
  expect(Object.keys(looked).filter(field => field.startsWith('_'))).toEqual([])
})

test('a combo that gets its own stock begins with none', () => {
  expect(ownStock({ ...blouse, recipe_enabled: 1, product_type: 'kit', stock: 9 })).toMatchObject({
    stock: 0,
    recipe_enabled: 0,
    product_type: 'product',
  })
})

test('a look at the scales gives the sizes back', () => {
  const weighed = changeKind(blouse, 'weight')
  expect(weighed).toMatchObject({ unit: 'KG', package_unit: 'KG', package_quantity: 1, variants: [] })
  expect(changeKind(changeKind(weighed, 'meter'), 'product')).toMatchObject(blouse)
})

test.each<[string, Fields, string, Fields]>([
  [
    'weighed goods that are counted now',
    { product_type: 'weight', unit: 'KG', package_unit: 'KG', scale_code: '0103', scale_label_profile: '{}' },
    'product',
    { unit: 'UN', package_unit: 'UN', scale_code: '', scale_label_value_type: 'auto', scale_label_profile: '' },
  ],
  ['a box that becomes a kit', { product_type: 'product', unit: 'CX' }, 'kit', { unit: 'CX', recipe_enabled: 1 }],
  ['a service', { product_type: 'product', unit: 'CX' }, 'service', { unit: 'SERV', fiscal_item_type: 'service' }],
])('%s', (_, product, kind, fields) => {
  expect(changeKind(product, kind)).toMatchObject(fields)
})
