/*
 * Runs the same payment through allocationOf and through the stored batch payment, and expects
 * both to split it alike.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { allocationOf } from './allocation'
import { balanceOf } from './entry'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T15:00:00Z' })
})
afterEach(() => shop.close())

test('what the payment dialog shows is what is stored', async () => {
  // Inserted out of due order, so the sorting matters. 'First' is partly paid and owes 80.1; 'Same
  // day' ties with 'Later' and comes after it by id.
  shop.db.exec(`INSERT INTO accounts (type, description, amount, paid_amount, due_date, status, created_at, updated_at) VALUES
    ('payable', 'Later', 100, 0, '2026-03-05', 'open', '', ''),
    ('payable', 'Untouched', 9.9, 0, '2026-03-06', 'open', '', ''),
    ('payable', 'First', 100.1, 20, '2026-03-01', 'open', '', ''),
    ('payable', 'Same day', 0.2, 0, '2026-03-05', 'open', '', '')`)
  const { rows } = await shop.invoke('finance:list', { type: 'payable' })
  // 80.1 settles 'First', the remaining 70 goes to 'Later', which keeps 30, and nothing reaches
  // the others.
  const shown = allocationOf(rows, 150.1)
  expect(shown.map(({ entry, applied, left }) => [entry.description, applied, left])).toEqual([
    ['First', 80.1, 0],
    ['Later', 70, 30],
    ['Same day', 0, 0.2],
    ['Untouched', 0, 9.9],
  ])

  const { allocations, remaining } = await shop.invoke('finance:batch-payment', {
    ids: rows.map(({ id }) => id),
    expected: Object.fromEntries(rows.map(entry => [entry.id, balanceOf(entry)])),
    requestId: 'one-payment-1',
    amount: 150.1,
    pin: ritaPin,
  })
  // The stored answer lists just the entries that received money, so those with 0 applied are
  // dropped before comparing.
  expect(allocations.map(({ id, amount, remaining }) => [id, amount, remaining])).toEqual(
    shown.filter(({ applied }) => applied).map(({ entry, applied, left }) => [entry.id, applied, left]),
  )
  // 30 + 0.2 + 9.9 stay open.
  expect(remaining).toBe(40.1)
})
