/*
 * Tests local copies from their making to their deletion, in a shop opened anew for each test at a
 * fixed time. Copies are made for real, or stood in for by small files whose names and ages are
 * enough for listing and pruning. The results are read back from the folder, the settings and the
 * notices. Spoiled pages, a full disk and a company switch check that a failed copy leaves the
 * folder as it was.
 */
import fs, {
  closeSync,
  existsSync,
  openSync,
  readdirSync,
  readFileSync,
  statSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { basename, dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { beginTenantRuntimeTransition } from '../database/companies/switch'
import { PdvDatabase } from '../database/connection'
import { accountSettingKey, getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import {
  backupDirectory,
  beforeCleanup,
  beforeCostRepair,
  beforeProfileChange,
  beforeRestore,
  createLocalBackup,
  localBackupRows,
  pruneLocalBackups,
} from './local-backup'
import { noteCopyRefusal, tellDataInDanger } from './overdue'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-04T15:00:00Z' })
})
afterEach(() => shop.close())

/** Garbage in a page of sellers, as a power cut leaves it. */
function spoil(path: string): void {
  const { db } = state
  // Moves all pages from the write-ahead log into the main file; otherwise SQLite could read the
  // good page from the log and never meet the garbage.
  db.pragma('wal_checkpoint(TRUNCATE)')
  const leaf = "SELECT pageno FROM dbstat WHERE name = 'vendors' AND pagetype = 'leaf' ORDER BY path DESC"
  const page = db.prepare<[], number>(leaf).pluck().get()!
  const file = openSync(path, 'r+')
  // Pages count from 1: page 5 begins at byte 4 × 4096 = 16384.
  writeSync(file, Buffer.alloc(4096, 0xa5), 0, 4096, (page - 1) * 4096)
  closeSync(file)
}

const names = () => readdirSync(backupDirectory()).sort()
function leave(name: string, daysAgo = 0, folder = backupDirectory()) {
  // utimesSync takes seconds. The age matters because copies are sorted by modification time, not
  // by name.
  const at = Date.now() / 1000 - daysAgo * 86_400
  writeFileSync(join(folder, name), 'copy')
  utimesSync(join(folder, name), at, at)
}

test('a copy holds what was sold until then, and the day’s later copy takes its place', async () => {
  setSetting('company_name', 'Antes')
  const first = await shop.invoke('backup:create', { type: 'manual', cloud: false })
  expect(first).toMatchObject({ type: 'manual', day: '20260304', replacedSameDay: true, cloud: null })
  setSetting('company_name', 'Depois')
  // Manual and automatic copies are both of the daily kind, so this one gets the same file name
  // and replaces the first.
  const { filePath } = await createLocalBackup('automatic', false)
  const copy = new PdvDatabase(filePath, { readonly: true })
  expect(copy.prepare("SELECT value FROM settings WHERE key = 'company_name'").pluck().get()).toBe('Depois')
  copy.close()
  expect(localBackupRows()).toMatchObject([{ id: 'quorvo-daily-20260304.db', backupType: 'automatic' }])
  expect(getSetting(accountSettingKey('last_local_backup_day'))).toBe('20260304')
})

test('a damaged database never takes a good copy’s place, and the shop is told', async () => {
  // The rows go in before the good copy is made, so that the garbage later hits a page that holds
  // data.
  for (let id = 1; id <= 400; id++)
    shop.db.prepare("INSERT INTO vendors (name, created_at, updated_at) VALUES (?, '', '')").run(`Ana ${id}`)
  const { filePath } = await createLocalBackup('manual', false)
  const good = readFileSync(filePath)
  spoil(state.databasePath)
  await expect(shop.invoke('backup:create', { cloud: false })).rejects.toThrow('Reinicie o programa')
  expect(readFileSync(filePath).equals(good)).toBe(true)
  expect((await shop.invoke('notifications:important')).rows).toMatchObject([{ id: 'data-damaged' }])
  // Notices already told are remembered by id, so repeated calls push nothing more.
  for (let tries = 0; tries < 2; tries++) tellDataInDanger()
  expect(shop.pushes.filter(({ channel }) => channel === 'notification:center')).toHaveLength(1)
})

test('a week without a copy is told to the owner, with its reason', async () => {
  const notices = async () => (await shop.invoke('notifications:important')).rows.map(({ message }) => message)
  // Twelve days before the shop's date, beyond the limit of seven. Age alone still gives no
  // notice: a refusal must be noted, too.
  setSetting(accountSettingKey('last_backup_at'), '2026-02-20T12:00:00.000Z')
  expect(await notices()).toEqual([])
  noteCopyRefusal('O disco deste computador está cheio.')
  expect(await notices()).toEqual([expect.stringMatching(/20\/02\/2026.*O disco deste computador está cheio\./)])
  // A copy that succeeds renews the date and clears the refusal, and the notice goes with them.
  await createLocalBackup('manual', false)
  expect(await notices()).toEqual([])
})

test('a disk without room for another copy keeps what is free for the sales', async () => {
  const { filePath } = await createLocalBackup('manual', false)
  const { statfsSync } = fs
  fs.statfsSync = ((folder: string) => ({ ...statfsSync(folder), bavail: 1000 })) as typeof statfsSync
  // Named imports of node:fs keep the old function until this call passes the replacement on. The
  // finally block does the same in reverse, or later tests would see a full disk.
  syncBuiltinESMExports()
  try {
    await expect(shop.invoke('backup:create', { cloud: false })).rejects.toThrow('O disco deste computador está cheio.')
    expect(names()).toEqual([basename(filePath)])
  } finally {
    fs.statfsSync = statfsSync
    syncBuiltinESMExports()
  }
})

test('the ways back outlive updates and each other’s copies, and are shown as such', async () => {
  const kinds = [beforeProfileChange, beforeCostRepair, beforeRestore, `${beforeCleanup}-all_products`]
  for (const kind of kinds) await createLocalBackup(kind, false)
  // Copies of this kind that fall into the same second get names a second apart instead of
  // replacing one another. Of the five, the newest three stay.
  for (let time = 0; time < 5; time++) await createLocalBackup('pre_update', false)
  const rows = localBackupRows()
  expect(rows).toHaveLength(kinds.length + 3)
  expect(new Set(rows.map(({ backupType }) => backupType))).toEqual(new Set(['pre_update']))
  // Only daily copies note the day, so a way back doesn't count as the day's copy.
  expect(getSetting(accountSettingKey('last_local_backup_day'))).toBe('')
})

test('the newest ten days stay, and nothing half-written of a program that was killed', () => {
  // Makes the days 11 to 22 February, aged 19 down to 8 days. Ten stay, so 11 and 12 go and 13
  // comes first.
  for (let day = 1; day <= 12; day++) leave(`quorvo-daily-202602${10 + day}.db`, 20 - day)
  leave('quorvo-daily-20260301.db.99999999-0a1b2c3d.tmp')
  // This process may still be writing its own unfinished file, so that one stays: ten copies and
  // it make eleven.
  leave(`quorvo-daily-20260302.db.${process.pid}-0a1b2c3d.tmp`)
  pruneLocalBackups()
  expect(names()).toHaveLength(11)
  expect(names()[0]).toBe('quorvo-daily-20260213.db')
  expect(names().at(-1)).toContain(`.${process.pid}-`)
})

test('copies of earlier programs are taken along with their age', () => {
  const company = dirname(backupDirectory())
  leave('loja.db', 400, company)
  // Asking for the folder above has already marked the older copies as taken; clearing the mark
  // makes the next call look again.
  setSetting(accountSettingKey('backup_folder_migrated_v620'), '')
  // The name has no eight digits, so the day comes from the file's time: 400 days before 4 March
  // 2026 is 28 January 2025.
  expect(localBackupRows()).toMatchObject([{ id: 'loja.db', day: '20250128' }])
  expect(existsSync(join(company, 'loja.db'))).toBe(true)
})

test('a company that is left meanwhile gets no half copy', async () => {
  // Kept before the switch, because the folder's path depends on the open company.
  const folder = backupDirectory()
  // Not awaited, so that the switch happens while the copy is under way.
  const copying = createLocalBackup()
  beginTenantRuntimeTransition('other')
  await expect(copying).rejects.toMatchObject({ code: 'ACCOUNT_SWITCHED' })
  expect(readdirSync(folder)).toEqual([])
})

test('only whoever has the PIN deletes copies, and only those of the folder', async () => {
  const other = join(dirname(backupDirectory()), 'other.db')
  writeFileSync(other, 'copy')
  for (const name of ['one.db', 'two.db', 'three.db']) leave(name)
  await expect(shop.invoke('backup:delete-local', { ids: ['one.db'], pin: '5678' })).rejects.toThrow('administrativa')
  expect(names()).toHaveLength(3)
  // Only the first id names a copy in the folder; the relative and the absolute path to a file
  // outside it delete nothing.
  const { deleted, local } = await shop.invoke('backup:delete-local', {
    ids: ['one.db', '../other.db', other],
    pin: ritaPin,
  })
  expect([deleted, local.length, existsSync(other)]).toEqual([1, 2, true])
  // Two files of four bytes each are left, hence 8.
  expect(await shop.invoke('backup:delete-local', { all: true, pin: ritaPin })).toMatchObject({
    deleted: 2,
    bytesFreed: 8,
  })
  expect(statSync(backupDirectory()).isDirectory()).toBe(true)
})
