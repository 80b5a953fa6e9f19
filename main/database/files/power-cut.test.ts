/*
 * Plays out on real files what a crash leaves of the latest writes. One test keeps the database
 * and its log as they stood during a sale, wipes one logged page after another and opens the
 * remains anew; the other records which files are flushed while a tenant's database is activated.
 * Both go through the shop that is opened before each test.
 */
import fs, { fstatSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { differences, picture } from '../../../tests/crash/picture'
import type { Shop } from '../../../tests/shop'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { checkoutOf } from '../../sale/agreement/as-agreed'
import { currentSession } from '../../sale/checkout/prepare'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { storeSale } from '../../sale/store/store-sale'
import { activateTenantDatabase, closeDatabase } from '../companies/switch'
import { initDb, opening } from '../open'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

/**
 * A page of 4096 bytes and the 24 bytes that SQLite's log puts before each.
 */
const loggedPage = 4120

test('a power cut while a sale is written takes all of it or nothing, and nothing that was answered before', () => {
  const rice = stockProduct({ name: 'Arroz' })
  const sell = (requestId: string) =>
    storeSale(checkoutOf({ requestId, items: [{ id: rice, quantity: 2 }], payments: [cash(20)] }, currentSession()))
  shop.db.pragma('wal_checkpoint(TRUNCATE)')
  const { databasePath } = state
  const log = () => readFileSync(`${databasePath}-wal`)

  sell('answered')
  // The log was emptied above, so this length is where the answered sale ends. Losses begin only
  // behind it.
  const onDisk = log().length
  // Nobody waits until these are there.
  for (const action of ['cash.day_report.print', 'sale.discount_authorized']) audit(null, action, {})
  const before = picture(state.db)
  sell('on its way')
  // Both are read while the database is open: closing it would move the log into the file and
  // leave nothing to tear.
  const [file, written] = [readFileSync(databasePath), log()]
  closeDatabase()

  const found = join(shop.desktop.folder('userData'), 'quorvo.db')
  for (let lost = onDisk; lost < written.length; lost += loggedPage) {
    writeFileSync(found, file)
    writeFileSync(`${found}-wal`, Buffer.from(written).fill(0, lost, lost + loggedPage))
    initDb()
    expect(differences(picture(state.db), before)).toBe('')
    expect(opening.recovery).toBeNull()
    closeDatabase()
  }
})

test('what was entered before the first sign-in is on the disk as the company’s own when that opens', () => {
  const flushed: number[] = []
  const { fsyncSync } = fs
  // Named imports of fsyncSync see the replacement only after syncBuiltinESMExports, and so the
  // original once that has run again.
  fs.fsyncSync = file => {
    flushed.push(fstatSync(file).ino)
    fsyncSync(file)
  }
  syncBuiltinESMExports()
  try {
    activateTenantDatabase('first')
  } finally {
    fs.fsyncSync = fsyncSync
    syncBuiltinESMExports()
  }
  expect(flushed).toContain(statSync(state.databasePath).ino)
})
