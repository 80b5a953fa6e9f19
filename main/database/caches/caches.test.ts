/*
 * Runs the query caches, the in-flight gate and the column ensurer against a new shop that holds
 * one product. Kept and fresh answers are told apart by counting: the revision number, the calls
 * of a mocked reader, or the run a shared task reports. Each test gets its own database, so the
 * expected counts start from that single row.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { createColumnEnsurer } from '../schema/columns'
import { catalogRevision } from './catalog-revision'
import { createInFlightGate } from './in-flight-gate'
import { readCurrent } from './read-current'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
  shop.db.exec("INSERT INTO products (name, created_at, updated_at) VALUES ('Item 10', '', '')")
})
afterEach(() => shop.close())

test('the catalog revision rises with searchable text alone, and a new name sorts by its numbers', () => {
  const { db } = shop
  const before = Number(catalogRevision(db))
  // Naming the column in SET is enough to reach the update trigger, but its WHEN clause compares
  // OLD with NEW, and an equal name does not count.
  db.exec("UPDATE products SET stock = 5, price = 3, name = 'Item 10'")
  expect(Number(catalogRevision(db))).toBe(before)
  db.exec("UPDATE products SET name = 'Item 2'")
  expect(Number(catalogRevision(db))).toBe(before + 1)
  db.exec("INSERT INTO products (name, created_at, updated_at) VALUES ('Item 10', '', '')")
  expect(db.prepare('SELECT name FROM products ORDER BY natural_sort_key').pluck().all()).toEqual(['Item 2', 'Item 10'])
})

test('a derived view is read again after a write, and always inside a transaction', () => {
  const { db } = shop
  const read = vi.fn(() => db.prepare('SELECT COUNT(*) FROM products').pluck().get())
  const current = () => readCurrent(db, 'products', read)
  expect([current(), current()]).toEqual([1, 1])
  // No row has id 0, so total_changes() stays the same and the kept count still holds.
  db.exec('UPDATE products SET price = 1 WHERE id = 0')
  current()
  expect(read).toHaveBeenCalledTimes(1)
  expect(() =>
    db.transaction(() => {
      db.exec("INSERT INTO products (name, created_at, updated_at) VALUES ('Pão', '', '')")
      // Inside the transaction the reader runs directly and its 2 is not stored, so the rollback
      // leaves no wrong count behind.
      expect(current()).toBe(2)
      throw new Error('undone')
    })(),
  ).toThrow('undone')
  expect(current()).toBe(1)
})

test('callers at the same time share one task; the next one starts anew', async () => {
  const share = createInFlightGate()
  // The task answers with its own call number, which shows whether two callers shared a run.
  const task = vi.fn(async () => task.mock.calls.length)
  expect(await Promise.all([share('a', task), share('a', task), share('b', task)])).toEqual([1, 1, 2])
  expect(await share('a', task)).toBe(3)
  // A rejected task is forgotten too. It is another function, so the mock's next run is number 4.
  await expect(share('a', () => Promise.reject(new Error('sem rede')))).rejects.toThrow('sem rede')
  expect(await share('a', task)).toBe(4)
})

test('a column is added once, and only under a plain name', () => {
  const ensure = createColumnEnsurer(shop.db)
  expect([ensure('products', 'aisle', 'TEXT'), ensure('products', 'aisle', 'TEXT')]).toEqual([true, false])
  expect(() => ensure('products', 'x; DROP TABLE sales', 'TEXT')).toThrow('Identificador de coluna inválido.')
})
