import { expect, test } from 'vitest'
import { chosenOf, type SoldItem, selectionLeft, selectionOf } from './selection'

test('what came back before, or cannot come back, is neither ticked nor sent', () => {
  const items = [
    { id: 1, remaining: 2.5 },
    { id: 2, remaining: 0 },
    { id: 3, remaining: 1, refusal: 'Este item é um serviço.' },
  ] as SoldItem[]
  expect(chosenOf(items, selectionOf(items))).toEqual([{ saleItemId: 1, quantity: 2.5, destination: 'restock' }])
  expect(chosenOf(items, selectionOf(items, false))).toEqual([])
})

test('what another window took back meanwhile is left out, and the rest stays as it was chosen', () => {
  const sold = (...remaining: number[]) => remaining.map((left, at) => ({ id: at + 1, remaining: left })) as SoldItem[]
  const chosen = { ...selectionOf(sold(5, 5, 5)), 2: { selected: true, quantity: 2, destination: 'loss' } } as const
  expect(chosenOf(sold(3, 5, 0), selectionLeft(sold(3, 5, 0), chosen))).toEqual([
    { saleItemId: 1, quantity: 3, destination: 'restock' },
    { saleItemId: 2, quantity: 2, destination: 'loss' },
  ])
  const switchedOff = [{ id: 1, remaining: 5, refusal: 'Este produto foi desativado.' }] as SoldItem[]
  expect(chosenOf(switchedOff, selectionLeft(switchedOff, chosen))).toEqual([])
})
