import { expect, test } from 'vitest'
import { chosenOf, type SoldItem, selectionOf } from './selection'

test('what came back before is neither ticked nor sent', () => {
  const items = [
    { id: 1, remaining: 2.5 },
    { id: 2, remaining: 0 },
  ] as SoldItem[]
  expect(chosenOf(items, selectionOf(items))).toEqual([{ saleItemId: 1, quantity: 2.5, destination: 'restock' }])
  expect(chosenOf(items, selectionOf(items, false))).toEqual([])
})
