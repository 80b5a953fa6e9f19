import { expect, test } from 'vitest'
import type { TableItem } from '../types'
import { collectTableItemReferenceIds, reconcileTableItemReferences, tableItemIdFromLineKey } from './references'

const row = (id: number, item_name = 'Prato', more: Partial<TableItem> = {}) =>
  ({ id, item_name, product_id: 1, notes: '', created_at: `t${id}`, ...more }) as TableItem

test('a line names its stored row in several ways', () => {
  const keys = ['table-item:12', 'TABLE-ROW:12', 'table-row:12:3', 'table-row-12', 'table-item:', null]
  expect(keys.map(tableItemIdFromLineKey)).toEqual([12, 12, 12, 0, 0, 0])
  const lines = [
    { tableItemId: 3, lineKey: 'table-item:4' },
    { table_item_id: 4, returnableSourceTableItemId: '3' },
    {},
  ]
  expect(collectTableItemReferenceIds([...lines, { tableItemId: -1 }, { tableItemId: 2.5 }])).toEqual([3, 4])
})

test('each line continues one stored row; the same dish twice is two rows', () => {
  const dish = { productId: 1, name: ' PRATO ' }
  const continued = (lines: object[], options?: { matchByIdentity: boolean }) =>
    reconcileTableItemReferences(
      lines.map((line): { tableItemId?: unknown } => ({ ...line })),
      [row(5), row(6)],
      options,
    ).map(({ tableItemId }) => tableItemId)
  expect(continued([dish, dish, dish])).toEqual([5, 6, undefined])
  expect(continued([dish, dish], { matchByIdentity: false })).toEqual([undefined, undefined])
  const sentAgain = { ...dish, addedAt: 't6', addedAtProvided: true }
  expect(continued([sentAgain, sentAgain], { matchByIdentity: false })).toEqual([6, undefined])
  expect(continued([{ tableItemId: 6 }, { tableItemId: 6, lineKey: 'table-row:5' }])).toEqual([6, 5])
  expect(
    continued([
      { ...dish, notes: 'sem sal' },
      { ...dish, variant_name: 'G', variant_id: 2 },
    ]),
  ).toEqual([undefined, undefined])

  const lines = [
    { ...dish, addedAtProvided: false },
    { ...dish, addedAt: 'own', addedAtProvided: true },
  ]
  expect(reconcileTableItemReferences(lines, [row(5), row(6)])).toMatchObject([{ addedAt: 't5' }, { addedAt: 'own' }])
})
