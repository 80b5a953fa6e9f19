/*
 * These tests simulate a power cut and check what a shop still holds when it is opened again. Most
 * of them write through the open database, put the shop's file and its log back as they were
 * before closing, spoil bytes of the log, and call `initDb`, which has to cope with the damage.
 * They then compare the sales or products with what was written, and look at `opening.recovery`,
 * which stays null where the loss is to pass without a report. The database is closed between
 * rounds because `state.db` is shared.
 */
import fs, { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { expect, test } from 'vitest'
import { emptyComputer } from '../../../tests/empty-computer'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { closeDatabase } from '../companies/switch'
import { initDb, opening } from '../open'
import { failAt, numbers, saleNumbers, sell } from './damage-fixtures'
import { lossesInWords } from './losses-in-words'
import { recoverSqliteAfterIoFailure, repairedLabel } from './recovery'

const computer = emptyComputer()

/** The power fails: what was sold last stands in the log alone. */
function crashAfter(work: () => void): string {
  initDb()
  // Emptying the log first leaves in it only what `work` writes. Both files are read while the
  // database is open, since SQLite moves the log into the shop's file and deletes it when the last
  // connection closes. Writing the bytes back afterwards undoes that.
  state.db.pragma('wal_checkpoint(TRUNCATE)')
  work()
  const path = state.databasePath
  const files = ['', '-wal'].map(side => [path + side, readFileSync(path + side)] as const)
  closeDatabase()
  for (const [file, bytes] of files) writeFileSync(file, bytes)
  return path
}
/** What the program notes once a sale is answered, which nobody waits for. */
function goOn(): void {
  for (const name of ['Mercearia', 'Mercearia da Rita']) setSetting('company_name', name)
}
const crashAfterSelling = (...sold: string[]): string =>
  crashAfter(() => {
    sold.forEach(sell)
    // The last finished work in a log has nothing behind it to prove that it reached the disk, so
    // `joinLog` reports it separately. These settings take that place, so that the sales before
    // them count as answered.
    goOn()
  })

test('a database that the disk would not open keeps the sales that stand in its log alone', () => {
  const targetPath = crashAfterSelling('1')
  const { sourceLabel } = recoverSqliteAfterIoFailure({ targetPath, userDataPath: computer.desktop.folder('userData') })
  expect(sourceLabel).toBe(repairedLabel)
  initDb()
  expect(saleNumbers()).toEqual(['1'])
})

test.each([
  ['its beginning', 1],
  ['the middle', 20],
])('a log that the disk can’t read in %s loses no sale behind that place, and the repair says so', (_, page) => {
  const targetPath = crashAfterSelling(...numbers(1, 60))
  const readAgain = failAt(`${targetPath}-wal`, page)
  try {
    const { incomplete } = recoverSqliteAfterIoFailure({
      targetPath,
      userDataPath: computer.desktop.folder('userData'),
    })
    expect(lossesInWords({ missingSales: null, incomplete }).join()).toContain('últimas alterações')
  } finally {
    // The log must be readable again before `initDb` opens it, and also when an expectation fails,
    // or the failure would reach into later tests.
    readAgain()
  }
  initDb()
  expect(saleNumbers()).toEqual(numbers(1, 60))
})

/**
 * A page of 4096 bytes behind its own head of 24. The log's head of 32 bytes comes before the
 * first one, so page n begins at 32 + n × 4120.
 */
const loggedPage = 4120

// Places count sectors of 4096 bytes, which drift against the logged pages; negative ones count
// logged pages from the end. Sector 169 ends at byte 696,320, while a page begins at 32 + 169 ×
// 4120 = 696,312: its first eight bytes are lost, but its mark stays.
test.each([
  ['its head', [0]],
  ['its first two pages', [0, 1]],
  ['its middle', [60]],
  ['two places', [20, 90]],
  ['two sectors, of which the second ends with the number of a page', [168, 169]],
  ['its last sale', [-4]],
])('a log that comes back with zeros or garbage in %s loses no sale, and the person reads of it', (_, places) => {
  for (const [at, filling] of [0, 0xa5].entries()) {
    // The first round fills with zeros and sells 1 to 40, the second fills with 0xa5 and sells 41
    // to 80 in the same shop. The second therefore also proves that the repaired sales of the
    // first were kept.
    const sold = (at + 1) * 40
    const log = `${crashAfterSelling(...numbers(sold - 39, sold))}-wal`
    const bytes = readFileSync(log)
    for (const place of places) {
      const start = place < 0 ? bytes.length + place * loggedPage : place * 4096
      bytes.fill(filling, start, start + 4096)
    }
    writeFileSync(log, bytes)
    // What the first round reported must not pass for the answer of the second.
    opening.recovery = null
    initDb()
    expect(saleNumbers()).toEqual(numbers(1, sold))
    expect(lossesInWords(opening.recovery!).join()).toContain('últimas alterações')
    closeDatabase()
  }
})

test('beside real damage, too, half of what was being written when the power failed goes', () => {
  const log = `${crashAfter(() => {
    numbers(1, 10).forEach(sell)
    goOn()
    sell('11')
  })}-wal`
  const bytes = readFileSync(log)
  // The second place is the fourth page from the end, within the unproven sale 11. The log's head
  // leaves a fraction in the division, which `Math.floor` drops.
  for (const page of [8, bytes.length / loggedPage - 4]) {
    const start = 32 + Math.floor(page) * loggedPage
    bytes.fill(0, start, start + loggedPage)
  }
  writeFileSync(log, bytes)
  initDb()
  expect(opening.recovery).not.toBeNull()
  expect(saleNumbers()).toEqual(numbers(1, 10))
})

test('what was being written when the power failed is no damage, and neither is what an older round of the log left', () => {
  // After RESTART the next sale writes from the start of the log under a new mark, and pages of
  // the 60 older sales remain behind it.
  const log = `${crashAfter(() => {
    numbers(1, 60).forEach(sell)
    state.db.pragma('wal_checkpoint(RESTART)')
    sell('61')
  })}-wal`
  initDb()
  expect(opening.recovery).toBeNull()
  expect(saleNumbers()).toEqual(numbers(1, 61))
  closeDatabase()

  crashAfter(() => ['62', '63'].forEach(sell))
  // A disk writes in an order of its own.
  const written = readFileSync(log).subarray(0, -loggedPage)
  // With its last page cut off, sale 63 was never finished, so a hole among its pages costs no
  // finished work.
  written.subarray(-3 * loggedPage, -2 * loggedPage).fill(0)
  writeFileSync(log, written)
  initDb()
  expect(opening.recovery).toBeNull()
  expect(saleNumbers()).toEqual(numbers(1, 62))
})

test.each([
  ['nobody had an answer to', [], numbers(1, 300)],
  ['a sale had followed', ['1'], numbers(1, 299)],
])('a power cut amid changes that %s takes nothing of what was there before', (_, sold, products) => {
  initDb()
  const add = state.db.prepare("INSERT INTO products (name, created_at, updated_at) VALUES (?, '', '')")
  state.db.transaction(() => {
    for (const name of numbers(1, 300)) add.run(name)
  })()
  closeDatabase()
  const path = crashAfter(() => {
    // Longer rows: SQLite moves others to another page.
    const describe = state.db.prepare('UPDATE products SET notes = ? WHERE id = ?')
    for (let id = 7; id < 300; id += 7) describe.run('Guardar longe do calor. '.repeat(20), id)
    if (sold.length) state.db.exec('DELETE FROM products WHERE id = 300')
    sold.forEach(sell)
    goOn()
  })
  const [shop, log] = [path, `${path}-wal`].map(file => readFileSync(file)) as [Buffer, Buffer]
  // The 32 bytes of the log's head are not added here, so each cut spoils two pages. With `lost`
  // at 1, bytes 4120 to 8239 take the end of the page at 32 and nearly all of the one at 4152.
  for (let lost = 1; lost * loggedPage < log.length / 2; lost += 8) {
    const written = Buffer.from(log).fill(0, lost * loggedPage, (lost + 1) * loggedPage)
    // `initDb` changes both files, so each round starts from the saved bytes.
    writeFileSync(path, shop)
    writeFileSync(`${path}-wal`, written)
    initDb()
    expect(state.db.prepare('SELECT name FROM products ORDER BY id').pluck().all()).toEqual(products)
    expect(saleNumbers()).toEqual(sold)
    expect(opening.recovery === null).toBe(!sold.length)
    closeDatabase()
  }
})

test('a power cut amid a clean-up leaves all that was to go', () => {
  initDb()
  state.db.transaction(() => numbers(1, 300).forEach(sell))()
  closeDatabase()
  const path = crashAfter(() => {
    // Without this, rows that refer to sales could stop the deletion or be changed by it.
    state.db.pragma('foreign_keys = OFF')
    state.db.exec('DELETE FROM sales')
    setSetting('company_name', 'Mercearia da Rita')
  })
  const log = readFileSync(`${path}-wal`)
  writeFileSync(`${path}-wal`, log.fill(0, 5 * 4096, 6 * 4096))
  initDb()
  expect(saleNumbers()).toEqual(numbers(1, 300))
  expect(opening.recovery).toBeNull()
})

test('old pages of a damaged log never take the place of newer ones in the shop’s file', () => {
  const path = crashAfter(() => {
    const add = state.db.prepare("INSERT INTO products (name, notes, created_at, updated_at) VALUES (?, ?, '', '')")
    for (const name of numbers(1, 30)) add.run(name, 'Guardar longe do calor. '.repeat(40))
    // Nothing was written since, which would have begun the log anew.
    state.db.pragma('wal_checkpoint(PASSIVE)')
  })
  const log = readFileSync(`${path}-wal`)
  // The log holds several states of the same pages, and the checkpoint has already put the newest
  // into the shop's file. Replaying only the part before the hole would set older pages among
  // newer ones.
  writeFileSync(`${path}-wal`, log.fill(0, 200 * 4096, 201 * 4096))
  initDb()
  expect(state.db.prepare('SELECT name FROM products ORDER BY id').pluck().all()).toEqual(numbers(1, 30))
  expect(state.db.pragma('integrity_check', { simple: true })).toBe('ok')
})

test('a page of the log that came back in part, with the one before it lost, is not taken for whole', () => {
  const path = crashAfter(() => {
    numbers(1, 20).forEach(sell)
    // The file grows, and its first page, which lists the tables, is written anew each time.
    const add = state.db.prepare("INSERT INTO products (name, notes, created_at, updated_at) VALUES (?, ?, '', '')")
    for (const name of numbers(1, 10)) add.run(name, 'Guardar longe do calor. '.repeat(100))
  })
  const log = readFileSync(`${path}-wal`)
  const starts = numbers(0, log.length / loggedPage - 1).map(page => 32 + Number(page) * loggedPage)
  const first = starts.filter(start => log.readUInt32BE(start) === 1).at(-1)!
  const sector = Math.floor(first / 4096)
  // A logged page is longer than a sector, so the chosen one reaches into the next sector and
  // loses its end there. The sector before takes the page that would vouch for it.
  for (const lost of [sector - 1, sector + 1]) log.fill(0, lost * 4096, (lost + 1) * 4096)
  writeFileSync(`${path}-wal`, log)
  initDb()
  expect(saleNumbers()).toEqual(numbers(1, 20))
  expect(opening.recovery).toBeNull()
})

test.each([
  ['a new shop', () => {}],
  [
    'an update',
    () => {
      numbers(1, 20).forEach(sell)
      state.db.pragma('wal_checkpoint(TRUNCATE)')
      state.db.transaction(() => {
        // The long comments stay in the stored table definitions: 60 × 900 characters fill more
        // than 13 pages, so the list of tables itself spreads over many logged pages.
        for (const table of numbers(1, 60))
          state.db.exec(`CREATE TABLE new_${table} (text TEXT /* ${'-'.repeat(900)} */)`)
      })()
      setSetting('database_program_version', '0.9.0')
    },
  ],
])('a power cut while %s makes its tables leaves a shop that opens as it was', (_, work) => {
  initDb()
  const path = state.databasePath
  work()
  const [shop, log] = [path, `${path}-wal`].map(file => readFileSync(file)) as [Buffer, Buffer]
  const sold = saleNumbers()
  closeDatabase()
  for (let lost = 3 * 4096; lost + 4096 < log.length; lost += 10 * 4096) log.fill(0, lost, lost + 4096)
  writeFileSync(path, shop)
  writeFileSync(`${path}-wal`, log)
  rmSync(`${path}.tables`)
  initDb()
  expect(saleNumbers()).toEqual(sold)
  expect(opening.recovery).toBeNull()
})

test('after a power cut a shop opens that has no room for a copy of itself', () => {
  const path = crashAfter(() => {
    sell('1')
    for (const text of numbers(1, 20)) setSetting('company_name', text)
  })
  const log = readFileSync(`${path}-wal`)
  writeFileSync(`${path}-wal`, log.fill(0, log.length - 5 * loggedPage, log.length - 4 * loggedPage))
  const { writeFileSync: write } = fs
  let room = log.length
  fs.writeFileSync = ((file: number, piece: Buffer) => {
    room -= piece.length
    if (room < 0) throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' })
    write(file, piece)
  }) as typeof write
  // Named imports of `node:fs` see the replaced function only after this call, and the original
  // again only after the second one below.
  syncBuiltinESMExports()
  try {
    initDb()
  } finally {
    fs.writeFileSync = write
    syncBuiltinESMExports()
  }
  expect(saleNumbers()).toEqual(['1'])
})

test('a damaged log takes nothing with it that was written before', () => {
  const path = crashAfterSelling('1')
  // Behind a log head of 32 bytes, 8192 bytes have room for one logged page only. No second page
  // can vouch for it, so `headOf` finds no mark and the whole log, sale included, is given up.
  writeFileSync(`${path}-wal`, Buffer.alloc(8192, 7))
  initDb()
  expect(saleNumbers()).toEqual([])
  expect(getSetting('printer_width')).toBe('80')
})
