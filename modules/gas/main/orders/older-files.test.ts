/*
 * Rebuilds the orders table in its older form, upgrades it and checks that orders survive the
 * deletion of their customer and that no number is given twice.
 */
import { afterEach, expect, test } from 'vitest'
import { cleanupCustomers } from '../../../../main/cleanup/scopes'
import { upgrade } from '../../../../main/database/upgrade'
import { reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { type Depot, openDepot } from '../delivery-fixtures'

let depot: Depot
afterEach(() => depot.shop.close())

test('orders of an older file outlive their customers and keep their numbers', async () => {
  depot = await openDepot()
  const { shop, water, order } = depot
  const made = await order([{ productId: water, quantity: 1 }])
  await order([{ productId: water, quantity: 1 }])
  const { one, value } = reader(shop)
  const sql = String(value("SELECT sql FROM sqlite_master WHERE name = 'gas_orders522'"))
  // Removes the second order but leaves the sequence at 2, as in a file whose latest order is
  // gone.
  shop.db.exec(`DELETE FROM gas_orders522 WHERE id = 2; ALTER TABLE gas_orders522 RENAME TO newer;
    ${sql.replace('customer_id INTEGER', 'customer_id INTEGER NOT NULL')};
    INSERT INTO gas_orders522 SELECT * FROM newer; DROP TABLE newer;
    UPDATE sqlite_sequence SET seq = 2 WHERE name = 'gas_orders522'`)
  const before = one('SELECT * FROM gas_orders522')
  upgrade(shop.db, text => expect(text).toBe(''))
  // The rebuilt table must hold the same values in every column.
  expect(one('SELECT * FROM gas_orders522')).toEqual(before)
  cleanupCustomers()
  expect(one('SELECT id, customer_id FROM gas_orders522')).toEqual({ id: made.id, customer_id: null })
  shop.db.exec(`UPDATE customers SET active = 1, name = 'Ana Souza'`)
  // One order is left, yet the next number is 3, because number 2 was already used.
  expect((await order([{ productId: water, quantity: 1 }])).number).toBe('G000003')
})
