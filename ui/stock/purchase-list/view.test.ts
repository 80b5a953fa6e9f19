import { expect, test } from 'vitest'
import type { PurchaseListGroup, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { pageOfGroups, visibleGroups } from './view'

const group = (supplier_name: string, ...items: [name: string, source: string][]) =>
  ({ supplier_name, items: items.map(([name, source]) => ({ name, source }) as PurchaseListRow) }) as PurchaseListGroup

const groups = [
  group('Ana', ['Açúcar', 'automatic'], ['Sal', 'manual']),
  group('Bia', ['Café', 'automatic_custom'], ['Leite', 'automatic'], ['Pão', 'automatic']),
]
const names = (shown: readonly { items: PurchaseListRow[] }[]) =>
  shown.map(({ items }) => items.map(({ name }) => name))

test('a tab shows its own items, and a search those that it finds by name or supplier', () => {
  const found = (...question: ['recommended' | 'manual', string]) => names(visibleGroups(groups, ...question))
  expect(found('recommended', '')).toEqual([['Açúcar'], ['Café', 'Leite', 'Pão']])
  expect(found('manual', '')).toEqual([['Sal']])
  expect(found('recommended', 'ACUC')).toEqual([['Açúcar']])
  expect(found('recommended', 'bia')).toEqual([['Café', 'Leite', 'Pão']])
  expect(found('manual', 'bia')).toEqual([])
})

test('a page ends within a supplier, and the next one goes on there', () => {
  const pages = [1, 2, 3, 4].map(page => names(pageOfGroups(groups, page, 2)))
  expect(pages).toEqual([[['Açúcar', 'Sal']], [['Café', 'Leite']], [['Pão']], []])
  expect(names(pageOfGroups(groups, 1, 3))).toEqual([['Açúcar', 'Sal'], ['Café']])
})
