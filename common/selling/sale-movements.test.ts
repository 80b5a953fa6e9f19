import { expect, test } from 'vitest'
import type { Fields } from '../fields'
import { buildSaleStockMovementsBySale, salesReadyInOrder, salesWaitingForCatalog } from './sale-movements'

const [rice, beans, combo] = ['a', 'b', 'c'].map(letter => letter.repeat(64)) as [string, string, string]

const line = (fields: Fields): Fields => ({
  id: 1,
  sale_id: 1,
  quantity: 1,
  cloud_sync_key: rice,
  cloud_revision: 5,
  ...fields,
})
const part = (fields: Fields): Fields => ({
  ...{ id: 9, sale_item_id: 1, quantity_base: 30, package_quantity_base: 15, base_unit: 'g' },
  ...{ component_catalog_key: beans, component_cloud_revision: 3 },
  ...fields,
})
const recipe = (more = {}) => JSON.stringify({ type: 'recipe', stockUnitMovements: true, components: [{}], ...more })

const told = (lines: Fields[], parts: Fields[] = []) =>
  (buildSaleStockMovementsBySale(lines, parts, { deviceKey: 'till' })[1] ?? []).map(
    ({ movementKey, catalogKey, variantKey, measure, delta }) =>
      `${movementKey.replace('sale-item:till:', '')} ${catalogKey[0]} ${variantKey || '-'} ${measure} ${delta}`,
  )

test.each<[string, Fields[], Fields[], string[]]>([
  ['a box of twelve', [line({ stock_quantity: 12 })], [], ['1:stock a - stock -12']],
  ['a line of minus one', [line({ quantity: -1 })], [], ['1:stock a - stock -1']],
  ['a size', [line({ variant_sku: 'P-1', variant_name: 'P' })], [], ['1:stock a sku:p-1 stock -1']],
  [
    'a dose of its product',
    [line({ stock_quantity: 0.5, variant_name: 'Dose', lot_summary: '{"type":"fraction_variant"}' })],
    [],
    ['1:stock a - stock -0.5'],
  ],
  ['batches', [line({ lot_summary: '[{"batch":1,"quantity":1}]' })], [], ['1:stock a - stock -1']],
  ['a combo', [line({ lot_summary: recipe() })], [part({})], ['1:recipe:9 b - stock -2']],
  [
    'a combo that is also kept ready-made',
    [line({ cloud_sync_key: combo, quantity: 3, lot_summary: recipe({ comboStockAdjusted: true }) })],
    [part({})],
    ['1:recipe:9 b - stock -2', '1:combo-manual c - stock -3'],
  ],
  [
    'a combo of before',
    [line({ lot_summary: '{"type":"recipe"}' })],
    [part({})],
    ['1:recipe:9 b - available_base -30'],
  ],
  ['a combo nobody knows the parts of', [line({}), line({ id: 2, lot_summary: recipe() })], [], []],
  ['freight beside goods', [line({}), line({ id: 2, cloud_sync_key: null })], [], ['1:stock a - stock -1']],
  ['a service', [line({ product_type_snapshot: 'service' })], [], []],
  ['an installment', [line({ sale_type: 'credit_receipt' })], [], []],
])('%s moves its stock once', (_, lines, parts, movements) => {
  expect(told(lines, parts)).toEqual(movements)
})

test('only goods on their way into the catalog hold sales up; a refused product its own alone', () => {
  const coming = { cloud_revision: 0 }
  const lines = [
    line({ sale_id: 1, cloud_sync_key: null, ...coming }),
    line({ sale_id: 2, product_type_snapshot: 'service', ...coming }),
    line({ sale_id: 3, refused: true, ...coming }),
    line({ sale_id: 4, ...coming }),
    line({ id: 50, sale_id: 5 }),
    line({ id: 60, sale_id: 6 }),
  ]
  const waiting = salesWaitingForCatalog(lines, [part({ sale_item_id: 60, component_cloud_revision: 0 })])
  const sales = [1, 2, 3, 4, 5, 6, 7].map(id => ({ id, status: id === 4 ? 'cancelled' : 'completed' }))
  expect(salesReadyInOrder(sales, waiting).map(({ id }) => id)).toEqual([1, 2, 4, 5])
})
