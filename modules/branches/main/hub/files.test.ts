/*
 * Tests what happens when files on disk are damaged or older than the program: the hub that keeps
 * the links, and the database of the company that is not open. Each test starts from a linked
 * pair, changes a file behind the program's back, and then asks through the ordinary channels.
 */
import { closeSync, openSync, readFileSync, statSync, truncateSync, writeFileSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { databasePathForTenant } from '../../../../main/database/companies/active-account'
import { PdvDatabase } from '../../../../main/database/connection'
import { state } from '../../../../main/frame/state'
import { stockProduct } from '../../../../main/sale/sale-fixtures'
import { centro, matriz, openTwoCompanies, type TwoCompanies } from '../branch-fixtures'
import { closeHub } from './hub'

let both: TwoCompanies
beforeEach(async () => {
  both = await openTwoCompanies()
  await both.link()
})
afterEach(() => both.shop.close())

test.each([
  ['unreadable', (path: string) => writeFileSync(path, 'x'.repeat(5000))],
  ['empty', (path: string) => truncateSync(path, 0)],
])('a hub that is %s gives its place to its last copy, and the log says so', async (_, damage) => {
  // The hub has to be closed first, so that the next request opens the damaged file instead of
  // going on with an open connection.
  closeHub()
  damage(join(state.desktop.folder('userData'), 'branches-514.sqlite'))
  expect(await both.ask('overview')).toMatchObject({ links: [{ status: 'active' }] })
  const log = readFileSync(join(state.desktop.folder('userData'), 'runtime-recovery.log'), 'utf8')
  expect(log).toContain('tomou o seu lugar')
})

/** Changes the file of a company that is not open. */
function alter(tenantId: string, sql: string): void {
  // The checkpoint brings the change from the write-ahead log into the main file, so the size
  // measured afterwards already includes it.
  const db = new PdvDatabase(databasePathForTenant(tenantId))
  db.exec(sql)
  db.pragma('wal_checkpoint(TRUNCATE)')
  db.close()
}

test('a company that was last opened by an older program is read like any other, and its file stays as it is', async () => {
  const { enter, ask } = both
  enter(centro)
  stockProduct({ name: 'Café do Centro', barcode: '7891000315507', stock: 7 })
  enter(matriz)
  const productId = stockProduct({ name: 'Café', barcode: '7891000315507', stock: 3 })
  const older = ['branch_events514', 'branch_maps514', 'autoparts_product_relations', 'gas_stock_reservations524']
  // Foreign keys are off so that dropping tables is not held up by rows that refer to them. The
  // view and the index go before the columns, since SQLite refuses to drop a column that either of
  // them still uses.
  alter(
    centro,
    `PRAGMA foreign_keys = OFF; ${older.map(name => `DROP TABLE ${name};`).join('')}
     DROP VIEW finance_report_accounts; DROP INDEX accounts_open; ALTER TABLE accounts DROP COLUMN deleted_at; ALTER TABLE suppliers DROP COLUMN corporate_name`,
  )
  // Compared again at the end: reading must not add the dropped tables and columns to the other
  // company's file.
  const before = statSync(databasePathForTenant(centro)).size
  for (const kind of ['products', 'customers', 'suppliers'])
    expect(await ask('search', { tenantId: centro, kind, search: 'centro' })).toMatchObject({
      total: kind === 'products' ? 1 : 0,
    })
  expect(await ask('finance', { tenantId: centro })).toMatchObject({ total: 0 })
  expect(await ask('productStock', { productId })).toMatchObject({ rows: [{ product: { stock: 7 } }] })
  const request = {
    kind: 'request',
    other: centro,
    requestId: 'pedido-de-teste-1',
    lines: [{ productId: 1, quantity: 2 }],
  }
  expect(await ask('create', request)).toMatchObject({ status: 'requested' })
  expect(await ask('overview')).toMatchObject({ transfers: [{ status: 'requested' }] })
  expect(statSync(databasePathForTenant(centro)).size).toBe(before)
})

test('a damaged file of the other company is named, and the open one is not taken for damaged', async () => {
  const { enter, ask } = both
  enter(centro)
  stockProduct({ name: 'Café do Centro' })
  enter(matriz)
  const path = databasePathForTenant(centro)
  const file = new PdvDatabase(path)
  // Without this, SQLite could read a newer copy of the page from the log and never meet the
  // damage written below.
  file.pragma('wal_checkpoint(TRUNCATE)')
  const size = file.pragma('page_size', { simple: true }) as number
  const page = file.prepare("SELECT rootpage FROM sqlite_master WHERE name = 'products'").pluck().get() as number
  file.close()
  const bytes = openSync(path, 'r+')
  // SQLite counts pages from 1, so with pages of 4096 bytes page 3 starts at byte 8192. Only the
  // root page of products is overwritten, which leaves the file able to open and the damage to
  // surface when products are read.
  writeSync(bytes, Buffer.alloc(size, 'x'), 0, size, (page - 1) * size)
  closeSync(bytes)
  const sentence =
    'Os dados de Santa Rita Centro não puderam ser lidos. Entre nesta empresa para que o programa os repare.'
  await expect(ask('search', { tenantId: centro })).rejects.toThrow(sentence)
  const productId = stockProduct({ name: 'Café', barcode: '7891000315507', stock: 3 })
  // A list over several companies carries the same sentence in the row concerned, where the search
  // fails as a whole.
  expect(await ask('productStock', { productId })).toMatchObject({ rows: [{ error: sentence }] })
})
