/*
 * Runs the customer search and the till's reading and saving against a shop opened and filled anew
 * for each test. Rows go straight into the table, so active, archived and deleted customers stand
 * side by side, and the calls must tell them apart.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
  const add = shop.db.prepare(
    "INSERT INTO customers (id, name, document, whatsapp, notes, active, deleted_at, created_at, updated_at) VALUES (?, ?, ?, ?, '', ?, ?, '', '')",
  )
  add.run(1, 'Silva, José', '52998224725', '11987654321', 1, null)
  // An empty deletion date counts as not deleted, just as null does.
  add.run(2, 'Álvaro 50% Tintas', '', '', 1, '')
  add.run(3, 'Silva arquivado', '', '', 0, null)
  add.run(4, 'Silva excluído', '', '', 1, '2026-01-01')
  // Fifty more, which with the first two make 52 who can be chosen. Two-digit ids keep the order
  // by name the same as that by number.
  for (let id = 10; id < 60; id++) add.run(id, `Cliente ${id}`, '', '', 1, null)
})
afterEach(() => shop.close())

test.each([
  ['the words in any order, without accents', 'jose SILVA', [1]],
  ['a mark that means something to a database', '50%', [2]],
  ['a phone with other marks', '(11) 98765-43', [1]],
  ['a document with its marks', '529.982', [1]],
  ['nobody', 'silva maria', []],
])('finds %s', async (_, search, ids) => {
  const { rows } = await shop.invoke('customers:picker-search', { search })
  expect(rows.map(({ id }) => id)).toEqual(ids)
})

test('goes page by page through those who can be chosen', async () => {
  const first = await shop.invoke('customers:picker-search', {})
  expect(first).toMatchObject({ total: 52, pages: 2, page: 1, pageSize: 40 })
  expect(first.rows[0]?.name).toBe('Álvaro 50% Tintas')
  // The size 5 is raised to 10, so 50 matches fill 5 pages, and page 9 is brought back to the
  // fifth.
  const last = await shop.invoke('customers:picker-search', { search: 'cliente', page: 9, pageSize: 5 })
  expect([last.page, last.pageSize, last.rows.at(-1)?.name]).toEqual([5, 10, 'Cliente 59'])
})

test('a customer is read as stored now and registered once for each document', async () => {
  expect(await shop.invoke('checkout:customer-get', { id: 1 })).toMatchObject({ name: 'Silva, José' })
  for (const id of [3, 4, 99])
    await expect(shop.invoke('checkout:customer-get', { id })).rejects.toThrow('não está mais disponível')
  const typed = { name: 'Outro nome', document: '529.982.247-25', createOnly: true }
  expect(await shop.invoke('checkout:customer-save', typed)).toMatchObject({ id: 1, name: 'Silva, José' })
})
