import { mkdirSync, readdirSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyComputer } from '../../../tests/empty-computer'
import { roomIn } from '../../frame/disk-room'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { databasePathForTenant, tenantBackupKey, writeActiveAccountMarker } from '../companies/active-account'
import { closeDatabase } from '../companies/switch'
import { initDb } from '../open'
import { copySqliteFamily } from './sqlite-file'

vi.mock('../../frame/disk-room', async original => ({ ...(await original<object>()), roomIn: vi.fn(() => 1e12) }))

const computer = emptyComputer()
const company = 'loja-1'
const path = () => databasePathForTenant(company)
const folder = () => join(dirname(path()), 'backups')
const copies = () => readdirSync(folder()).sort()

/** The shop worked with another version until now. */
beforeEach(() => {
  writeActiveAccountMarker(company)
  initDb()
  setSetting('database_program_version', '0.9.0')
  closeDatabase()
  mkdirSync(folder(), { recursive: true })
})

test('the copy that the updater made last is the one before the update, however long the installation took', () => {
  const made = join(computer.desktop.folder('userData'), 'backups', tenantBackupKey(company), 'cash-1')
  const copy = join(made, 'quorvo-pre_update-20260101120000.db')
  copySqliteFamily(path(), copy)
  for (const file of [path(), copy]) utimesSync(file, 1_767_268_800, 1_767_268_800)
  initDb()
  expect(copies()).toEqual([expect.stringMatching(/^quorvo-before-update-v1\.0\.6-/)])
  expect(statSync(join(folder(), copies()[0]!)).nlink).toBe(2)
})

test.each([
  ['an older copy of the updater', 1_767_268_800],
  ['one from before the clock was set back', 4_102_444_800],
])('%s is none of today’s shop', (_, at) => {
  const made = join(computer.desktop.folder('userData'), 'backups', tenantBackupKey(company))
  const copy = join(made, 'quorvo-pre_update-20260101120000.db')
  copySqliteFamily(path(), copy)
  utimesSync(copy, at, at)
  initDb()
  expect(copies().map(name => statSync(join(folder(), name)).nlink)).toEqual([1])
})

test('a copy that the power cut short is none, and leaves nothing behind', () => {
  writeFileSync(join(folder(), 'quorvo-before-update-v1.0.6-20250101000000.db.incoming'), 'x')
  initDb()
  expect(copies()).toEqual([expect.stringMatching(/^quorvo-before-update-v1\.0\.6-2.*\.db$/)])
  expect(statSync(join(folder(), copies()[0]!)).size).toBeGreaterThan(100_000)
})

test('on a full disk older copies make way, down to the last one; then the text says how much is missing', () => {
  for (const [at, version] of ['0.6.0', '0.7.0', '0.8.0'].entries()) {
    const copy = join(folder(), `quorvo-before-update-v${version}-20250${at + 1}01000000.db`)
    writeFileSync(copy, 'x')
    utimesSync(copy, at + 1, at + 1)
    // What had not been in the main file yet belongs to its copy.
    writeFileSync(`${copy}-wal`, 'x')
  }
  vi.mocked(roomIn).mockImplementation(() => 0)
  expect(initDb).toThrow(/^O disco deste computador está cheio\. Libere \d+ MB e abra o QuorvoOnline novamente\./)
  const last = 'quorvo-before-update-v0.8.0-20250301000000.db'
  expect(copies()).toEqual([last, `${last}-wal`])
  vi.mocked(roomIn).mockImplementation(() => 1e12)
  initDb()
  expect(copies()).toHaveLength(3)
  expect(state.databaseOpen).toBe(true)
})
