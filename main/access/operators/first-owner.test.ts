/*
 * Checks which of two people sharing a PIN stays active after seeding: an owner before a cashier,
 * otherwise the lower id.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { seedOwner } from './first-owner'

let shop: Shop
afterEach(() => shop.close())

// The numbers are the active flags in id order, so [0, 1] means the second person stays.
test.each([
  ['the first of two equals', "('cashier', 'cashier')", [1, 0]],
  ['the owner, though hired later', "('cashier', 'owner')", [0, 1]],
  ['an owner whose role is spelled out', "('cashier', 'Proprietário')", [0, 1]],
])('of two people with one PIN %s keeps it', async (_, roles, active) => {
  shop = await openShop()
  shop.db.exec(`WITH roles(first, second) AS (VALUES ${roles})
    UPDATE users SET pin_hash = 'same', role = iif(id = 1, first, second) FROM roles`)
  seedOwner(shop.db)
  expect(shop.db.prepare('SELECT active FROM users ORDER BY id').pluck().all()).toEqual(active)
})
