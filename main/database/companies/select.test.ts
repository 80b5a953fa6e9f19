/*
 * Builds small SQLite files for the active company and for an older installation, then checks
 * which one the path selection settles on. The files differ in customer rows and settings, the two
 * things the choice weighs here. Each test has its own in-memory desktop, whose folders are
 * disposed of afterwards.
 */
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type MemoryDesktop, memoryDesktop } from '../../../desktop/memory/desktop'
import { state } from '../../frame/state'
import { PdvDatabase } from '../connection'
import { databasePathForTenant, writeActiveAccountMarker } from './active-account'
import { resolvePersistentDatabasePath, sqliteDatabaseProfile } from './select'

let desktop: MemoryDesktop

beforeEach(() => {
  desktop = memoryDesktop().desktop
  // The marker's path comes from state.desktop, so this has to be set before the marker is
  // written.
  state.desktop = desktop
  writeActiveAccountMarker('loja-1')
})
afterEach(() => desktop.dispose())

const older = () => join(desktop.folder('appData'), 'Quorvo Online', 'quorvo.db')
const current = () => databasePathForTenant('loja-1')

function database(path: string, customers: number, settings: Record<string, string> = { tenant_id: 'loja-1' }): void {
  mkdirSync(dirname(path), { recursive: true })
  const db = new PdvDatabase(path)
  db.exec('CREATE TABLE customers (id INTEGER PRIMARY KEY); CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT)')
  // The selection searches this table for cleanups and restores. It stays empty, so a file counts
  // as emptied on purpose through its database_restored_at setting alone.
  db.exec('CREATE TABLE audit_logs (action TEXT)')
  const add = db.prepare('INSERT INTO customers DEFAULT VALUES')
  for (let row = 0; row < customers; row++) add.run()
  for (const [key, value] of Object.entries(settings)) db.prepare('INSERT INTO settings VALUES (?, ?)').run(key, value)
  db.close()
}

const mine = { tenant_id: 'loja-1' }

// A customer weighs 6 and a company id 80. One row against 12 gives 86 to 152, more than the 25
// points needed, and the nearly empty file is replaced. With 10 rows the older file must hold more
// than twice as many: 20 is refused, 21 is taken.
test.each([
  ['none yet', null, mine, 20, mine, true],
  ['none yet, and the older one has no company', null, mine, 20, {}, false],
  ['an empty one', 1, mine, 12, mine, true],
  ["an empty one, and the older one is another company's", 1, mine, 12, { tenant_id: 'loja-2' }, false],
  ['half the data', 10, mine, 20, mine, false],
  ['less than half the data', 10, mine, 21, mine, true],
  ['less data because of a restore', 1, { ...mine, database_restored_at: '2026-03-04' }, 50, mine, false],
])('with %s, an older installation is taken in: %#', (_, rows, settings, olderRows, olderSettings, taken) => {
  if (rows !== null) database(current(), rows, settings)
  database(older(), olderRows, olderSettings)
  const choice = resolvePersistentDatabasePath()
  expect(choice).toMatchObject({ path: current(), recoveredFrom: taken ? older() : '' })
  if (taken) expect(sqliteDatabaseProfile(current()).operationalRows).toBe(olderRows)
  // A backup is expected just where a file was replaced; with none yet there is nothing to save.
  if (taken && rows !== null)
    expect(readdirSync(join(dirname(current()), 'backups'))[0]).toMatch(/^quorvo-before-legacy-recovery-\d{14}\.db$/)
})

test('the same older file is not taken in twice, and a damaged database is never written over', () => {
  database(older(), 50)
  // With 50 rows to 1 the older file would win, but its path is recorded here as already taken in,
  // so it is left out.
  database(current(), 1, { ...mine, database_recovered_from: older() })
  expect(resolvePersistentDatabasePath().recoveredFrom).toBe('')
  // These zeros are no SQLite database, yet the size is above 0, so the selection returns before
  // it looks at older files.
  writeFileSync(current(), Buffer.alloc(8192))
  expect(resolvePersistentDatabasePath().recoveredFrom).toBe('')
  expect(existsSync(older())).toBe(true)
})
