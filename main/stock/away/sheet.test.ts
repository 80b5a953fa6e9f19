/*
 * Imports a sheet of 400 products in many turns while a table holds goods of the first and the
 * last of them. Spies on tablesAway count how often open bills are read, and the stocks show
 * whether each count noted what was really out at that moment.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../../../common/fields'
import { ritaPin, type Shop } from '../../../tests/shop'
import { commitProductImport } from '../../catalog/import/commit/commit'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { tablesAway } from '../../tables/away'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
  shop.login(ritaPin)
  shop.db.exec(`UPDATE cash_sessions SET operator_id = 1;
    INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (5, '5', 'Mesa 5', '', '')`)
})
afterEach(() => shop.close())

const stockOf = (id: number) => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id)

test('a sheet counts thousands of shelves and reads the open bills once, and again when one of them changed', async () => {
  const goods = Array.from({ length: 400 }, (_, at) => stockProduct({ name: `Produto ${at}`, stock: 10 }))
  const [first, last] = [goods[0]!, goods.at(-1)!]
  const save = (items: Fields[]) => shop.invoke('delivery:table:send-preparation', { tableId: 5, items })
  await save([first, last].map(productId => ({ productId, quantity: 4 })))

  const filePath = join(shop.desktop.root, 'contagem.csv')
  // Each product had 10 and the sheet says 6, so every row is a count.
  writeFileSync(filePath, `Nome;Estoque\n${goods.map((_, at) => `Produto ${at};6`).join('\n')}`)
  // The spies still call through to the real methods. They are set after the table was served, so
  // that serving it is not counted.
  const read = vi.spyOn(tablesAway, 'open')
  const looked = vi.spyOn(tablesAway, 'lines')
  const turns: Promise<unknown>[] = []
  let reads = 0
  await commitProductImport({ filePath, options: { lookupMissingImages: false } }, ({ phase, processed }) => {
    if (phase !== 'importing') return
    // Taken as the last product is done, before later requests can add reads of their own.
    if (processed === goods.length) reads = read.mock.calls.length
    // Somebody at the till has only two of the last product brought, and asks for something after each turn.
    turns.push(
      turns.length === 1
        ? save([
            { productId: first, quantity: 4, tableItemId: 1 },
            { productId: last, quantity: 2, tableItemId: 2 },
          ])
        : shop.invoke('delivery:tables:list', {}),
    )
  })
  await Promise.all(turns)
  // Without many turns, the few reads expected below would prove nothing.
  expect(turns.length).toBeGreaterThan(10)
  expect(reads).toBeLessThan(5)
  expect(looked.mock.calls.length).toBeLessThan(turns.length)

  // The last product is counted when only 2 are out. Had the count noted the earlier 4, the
  // missing 2 would have been put back and its stock would read 8.
  expect([stockOf(first), stockOf(last)]).toEqual([6, 6])
  await shop.invoke('sales:create', { printAfterSale: false, tableId: 5, items: [], payments: [cash(60)] } as never)
  expect([stockOf(first), stockOf(last)]).toEqual([6, 6])
})
