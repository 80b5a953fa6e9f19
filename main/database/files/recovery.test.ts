/*
 * Spoils a shop's database in different ways, opens it anew and checks which rows are back, where
 * they came from and what the user is told. `damage` overwrites chosen pages of a closed database;
 * `meetDamage` is for harm that an opening passes over until a query runs into it. What the last
 * repair did is read from `opening`, which outlives a closed database.
 */
import { readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyComputer } from '../../../tests/empty-computer'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { databasePathForTenant, tenantBackupKey, writeActiveAccountMarker } from '../companies/active-account'
import { closeDatabase } from '../companies/switch'
import { initDb, opening } from '../open'
import { noteDamage } from './damage'
import { failAt, numbers, saleNumbers, sell } from './damage-fixtures'
import { lossesInWords } from './losses-in-words'
import { repairedLabel } from './recovery'
import { copySqliteFamily } from './sqlite-file'

const computer = emptyComputer()
const repairedFromBackup = 'backup local validado'

/** Closes the shop and spoils pages of a table or an index, as a failing disk does: the first, the last, ... */
function damage(name: string, ...places: number[]): string {
  const { db, databasePath: path } = state
  // Pages that still stood in the log would hide what is spoiled in the file.
  db.pragma('wal_checkpoint(TRUNCATE)')
  const pages = db
    .prepare<[string], number>("SELECT pageno FROM dbstat WHERE name = ? AND pagetype = 'leaf' ORDER BY path")
    .pluck()
    .all(name)
  closeDatabase()
  const bytes = readFileSync(path)
  // Places count the leaves in their order, negative ones from the end. Page 3 takes the bytes
  // from 8192 up to 12288.
  for (const place of places) bytes.fill(0xa5, (pages.at(place)! - 1) * 4096, pages.at(place)! * 4096)
  writeFileSync(path, bytes)
  return path
}

/** Somebody asks for what cannot be read, and the shop is opened anew. */
function meetDamage(ask: () => unknown): void {
  initDb()
  // The opening must not have noticed anything yet, or the query below would prove nothing.
  expect(opening.recovery).toBeNull()
  try {
    ask()
  } catch (error) {
    // Only an error that reaches this point is noted for the next opening, so `ask` has to read
    // the spoiled page itself.
    noteDamage(error)
  }
  closeDatabase()
  initDb()
}

test('behind a damaged page of an index every sale is still there', () => {
  initDb()
  numbers(1, 300).forEach(sell)
  const path = damage('idx_sales_status_business_day_r258', -1)
  // The backup has the same bad page, and the label below shows that the repair worked from the
  // database's own rows.
  copySqliteFamily(path, join(dirname(path), 'backups', 'antigo.db'))
  initDb()
  expect(opening.recovery).toMatchObject({ sourceLabel: repairedLabel, missingSales: null })
  expect(saleNumbers()).toEqual(numbers(1, 300))
  expect(state.db.pragma('integrity_check', { simple: true })).toBe('ok')
  sell('301')
})

test('damage that somebody meets while the shop is open is repaired at its next opening, once', () => {
  initDb()
  numbers(1, 300).forEach(sell)
  damage('sqlite_autoindex_sales_1', 0)
  // Number 100 is taken already. The list of numbers below also shows that this attempt left no
  // second sale behind.
  meetDamage(() => sell('100'))
  expect(opening.recovery?.sourceLabel).toBe(repairedLabel)
  expect(saleNumbers()).toEqual(numbers(1, 300))
  closeDatabase()
  // Cleared by hand, so that a recovery found below could come only from this opening.
  opening.recovery = null
  initDb()
  expect(opening.recovery).toBeNull()
})

test('what damaged pages of a table held comes from the newest backup; what it lacks is said', () => {
  initDb()
  numbers(1, 100).forEach(sell)
  state.db.pragma('wal_checkpoint(TRUNCATE)')
  copySqliteFamily(state.databasePath, join(dirname(state.databasePath), 'backups', 'ontem.db'))
  // Made after the backup, so only sales above 100 can be lost for good. Those up to 100 come back
  // from it, whichever page they lay on.
  numbers(101, 300).forEach(sell)
  damage('sales', 2, 5, -4)
  initDb()
  const kept = saleNumbers().map(Number)
  const lost = numbers(1, 300)
    .map(Number)
    .filter(number => !kept.includes(number))
  expect(lost.length).toBeGreaterThan(0)
  expect(lost.length).toBeLessThan(30)
  expect(lost[0]).toBeGreaterThan(100)
  const soldAt = (number: number) => new Date(Date.UTC(2026, 2, 4, 12, number)).toISOString()
  // The time span is given by the nearest sales that are still there. If 101 and 250 were the
  // first and the last lost, it would run from sale 100, at 13:40, to sale 251, at 16:11.
  expect(opening.recovery?.missingSales).toEqual({
    count: lost.length,
    from: soldAt(lost[0]! - 1),
    to: soldAt(lost.at(-1)! + 1),
  })
})

test('where the disk can’t read a sector, the copy before an update fails there, and the file is repaired first', () => {
  initDb()
  numbers(1, 300).forEach(sell)
  // An older program version in the settings makes the next opening an update, which copies the
  // database first and so comes upon the unreadable page.
  setSetting('database_program_version', '0.9.0')
  state.db.pragma('wal_checkpoint(TRUNCATE)')
  const leaf = "SELECT pageno FROM dbstat WHERE name = 'idx_sales_status_business_day_r258' AND pagetype = 'leaf'"
  const page = state.db.prepare<[], number>(leaf).pluck().get()!
  const path = state.databasePath
  closeDatabase()
  const readAgain = failAt(path, page)
  try {
    initDb()
  } finally {
    // Reading must work again even where the opening throws, or the failure would reach into the
    // tests that follow.
    readAgain()
  }
  expect(opening.recovery).toMatchObject({ sourceLabel: repairedLabel, missingSales: null, incomplete: null })
  expect(saleNumbers()).toEqual(numbers(1, 300))
})

test('a damaged list of tables takes no row with it', () => {
  initDb()
  numbers(1, 300).forEach(sell)
  // These pages say which tables there are and where they begin. The rows lie on other pages, so
  // nothing may be reported as missing.
  damage('sqlite_schema', 0, 3, -1)
  initDb()
  expect(opening.recovery).toMatchObject({ sourceLabel: repairedLabel, missingSales: null, incomplete: null })
  expect(saleNumbers()).toEqual(numbers(1, 300))
})

test('an empty table that lost an index stays empty, and the shop opens', () => {
  initDb()
  numbers(1, 30).forEach(sell)
  damage('host_sales544_number', 0)
  // The table has no rows, but looking for a number still leads to the index's only leaf.
  meetDamage(() => state.db.prepare("SELECT 1 FROM host_sales544 WHERE number = '1'").get())
  expect(state.db.prepare('SELECT count(*) FROM host_sales544').pluck().get()).toBe(0)
  expect(opening.recovery).toMatchObject({ missingSales: null, incomplete: null })
})

test('a hole in a table that takes anything is filled with nothing that stands elsewhere in the file', () => {
  initDb()
  const copy = state.db.prepare(
    `INSERT INTO host_sales544 (id, number, subtotal, gross_total, surcharge_amount, total, net_profit, customer_address)
     VALUES (?, 'V1', 10, 10, 0, 10, 4, 'Rua das Flores, 10')`,
  )
  for (let sale = 1; sale <= 300; sale++) copy.run(-sale)
  damage('host_sales544', -1)
  meetDamage(() => state.db.prepare('SELECT sum(length(customer_address)) FROM host_sales544').get())
  // All 300 rows carry the same number. Any other value here would be a row of another table,
  // taken for one of this.
  expect(state.db.prepare('SELECT DISTINCT number FROM host_sales544').pluck().all()).toEqual(['V1'])
})

test('what follows from other rows is made anew; what is lost without a backup is named', () => {
  initDb()
  const add = (table: string) =>
    state.db.exec(`INSERT INTO ${table} (name, created_at, updated_at) VALUES ('um', '', ''), ('dois', '', '')`)
  add('products')
  add('customers')
  damage('pos_ranking', 0)
  initDb()
  damage('customers', 0)
  meetDamage(() => state.db.prepare('SELECT * FROM customers').all())
  // The ranking is filled again from the two products, so it isn't named among the losses below,
  // although its page was spoiled as well.
  expect(state.db.prepare('SELECT product_id FROM pos_ranking').pluck().all()).toEqual([1, 2])
  expect(opening.recovery?.incomplete).toEqual({ tables: ['customers'], filledFrom: null })
})

// Where a table has no entry in sqlite_sequence, the rebuild can't tell how far its numbers went.
// The loss has to be reported all the same.
test('a table that gives no numbers out names what it lost, too', () => {
  initDb()
  const issue = state.db.prepare(
    `INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, origin_device,
       origin_register, created_at) VALUES (?, ?, 1, 3000, 3000, '', '', '')`,
  )
  for (let voucher = 1; voucher <= 20; voucher++) issue.run(voucher, voucher)
  damage('customer_credit_vouchers447', 0)
  meetDamage(() => state.db.prepare('SELECT sum(balance_cents) FROM customer_credit_vouchers447').get())
  expect(lossesInWords(opening.recovery!)).toEqual([
    'Não foi possível ler tudo em: créditos de devolução. O que faltava se perdeu. Confira esses dados.',
  ])
})

// The first three leave no row to read, so the whole database comes from the backup. The other
// three still have readable pages and are repaired. The zeros in the middle spare 40,960 bytes at
// either end, ten pages each.
test.each([
  ['nothing in it', repairedFromBackup, () => Buffer.alloc(0)],
  ['zeros alone', repairedFromBackup, (bytes: Buffer) => bytes.fill(0)],
  ["another program's content", repairedFromBackup, () => Buffer.from('%PDF-1.4'.padEnd(4096))],
  ['a header of zeros', repairedLabel, (bytes: Buffer) => bytes.fill(0, 0, 100)],
  ['zeros in its middle', repairedLabel, (bytes: Buffer) => bytes.fill(0, 40_960, bytes.length - 40_960)],
  ['half its length', repairedLabel, (bytes: Buffer) => bytes.subarray(0, bytes.length / 2)],
])('a database with %s gets what it lacks from the newest intact backup and is kept', (_, label, damage) => {
  writeActiveAccountMarker('loja-1', 'Loja')
  initDb()
  setSetting('tenant_id', 'loja-1')
  const path = databasePathForTenant('loja-1')
  const fromUpdate = join(dirname(path), 'backups', 'quorvo-before-update-v1.0.5-20250101000000.db')
  copySqliteFamily(path, fromUpdate)
  // This copy was made before the sale and gets the time that its name bears. The daily one below
  // is newer and has the sale, so finding sale 1 shows that age decides, not the folder.
  utimesSync(fromUpdate, 1_735_689_600, 1_735_689_600)
  sell('1')
  closeDatabase()
  copySqliteFamily(path, join(computer.desktop.folder('userData'), 'backups', tenantBackupKey('loja-1'), 'diario.db'))
  // Here `damage` is the function from the row of the table above, not the helper that spoils
  // pages.
  const damaged = damage(readFileSync(path))
  writeFileSync(path, damaged)

  initDb()
  expect(saleNumbers()).toEqual(['1'])
  expect(opening.recovery?.sourceLabel).toBe(label)
  const folder = opening.recovery!.quarantineDirectory
  expect(opening.notice).toContain(folder)
  // The spoiled file is kept aside at its full length, and the notice names the folder.
  expect(readFileSync(join(folder, 'quorvo.db')).length).toBe(damaged.length)
})

test('without an intact copy the damaged database stays where it stood and the start says where', () => {
  const path = databasePathForTenant('')
  writeFileSync(path, Buffer.alloc(8192))
  expect(initDb).toThrow(
    `Nenhum banco local íntegro foi encontrado para recuperação automática. O banco com defeito continua em ${path}`,
  )
  // A failed recovery must leave the file byte for byte as it was, and no database open.
  expect(readFileSync(path)).toEqual(Buffer.alloc(8192))
  expect(state.databaseOpen).toBe(false)
})
