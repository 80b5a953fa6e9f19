import { createHash } from 'node:crypto'
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { emptyComputer } from '../../../tests/empty-computer'
import { runtimeLogPath } from '../../frame/runtime-log'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { databasePathForTenant } from '../companies/active-account'
import { rememberSavedAccount } from '../companies/saved-accounts'
import { activateTenantDatabase, closeDatabase } from '../companies/switch'
import { initDb, opening } from '../open'
import { pendingRestoreMarkerPath, restoreStagingFolder } from './staged-restore'

vi.mock('node:fs', async original => {
  const fs = await original<typeof import('node:fs')>()
  return { ...fs, copyFileSync: vi.fn(fs.copyFileSync) }
})
emptyComputer()

/** The open company's database as it is now, waiting to be put back at the next opening. */
function stage(company: string, spoil = (bytes: Buffer) => bytes, settings = {}): void {
  activateTenantDatabase(company)
  setSettings({ tenant_id: company, company_name: 'do backup', ...settings })
  closeDatabase()
  const bytes = readFileSync(databasePathForTenant(company))
  const staged = join(restoreStagingFolder(), 'quorvo-restore-1.db')
  mkdirSync(restoreStagingFolder(), { recursive: true })
  writeFileSync(staged, spoil(bytes))
  const sha256 = createHash('sha256').update(bytes).digest('hex')
  writeFileSync(pendingRestoreMarkerPath(), JSON.stringify({ staged, sourceLabel: 'local:a.db', sha256 }))
}

/** What the shop did between the backup and the restart. */
function goOn(company: string, settings = {}): void {
  const marker = readFileSync(pendingRestoreMarkerPath())
  rmSync(pendingRestoreMarkerPath())
  activateTenantDatabase(company)
  setSettings({ tenant_id: company, company_name: 'de hoje', ...settings })
  closeDatabase()
  writeFileSync(pendingRestoreMarkerPath(), marker)
}

test('a staged restore replaces the database, and the replaced one is kept', () => {
  stage('loja-1')
  goOn('loja-1')
  // An earlier start was ended in the middle of it.
  const unfinished = `${databasePathForTenant('loja-1')}.incoming-1`
  writeFileSync(unfinished, 'half')
  initDb()
  expect(existsSync(unfinished)).toBe(false)
  expect(getSetting('company_name')).toBe('do backup')
  expect(getSetting('database_restored_at')).not.toBe('')
  expect(existsSync(pendingRestoreMarkerPath())).toBe(false)
  expect(readdirSync(restoreStagingFolder())).toEqual([])
  // What came after the backup keeps its numbers: the company's other computers know it by them.
  const last = state.db.prepare('SELECT seq FROM sqlite_sequence WHERE name = ?').pluck()
  expect(['sale_items', 'cash_sessions', 'products', 'customers'].map(table => last.get(table))).toEqual([
    1_000_000, 1_000_000, 10_000, 10_000,
  ])
  expect(readdirSync(join(dirname(state.databasePath), 'backups')).join()).toMatch(/quorvo-before-restore-\d{14}\.db/)
})

test.each([
  ['is of another company', 'loja-2', (bytes: Buffer) => bytes, 'não foi identificado como pertencente à empresa'],
  ['was changed', 'loja-1', (bytes: Buffer) => Buffer.concat([bytes, Buffer.alloc(4096)]), 'foi alterada'],
  ['is no database', 'loja-1', () => Buffer.from('nada'), 'não é um banco SQLite válido'],
])('a staged restore that %s is set aside and the shop opens as it was', (_, open, spoil, reason) => {
  stage('loja-1', spoil)
  goOn(open)
  initDb()
  expect(getSetting('company_name')).toBe('de hoje')
  expect(readFileSync(runtimeLogPath(), 'utf8')).toContain(reason)
  closeDatabase()
  initDb()
  expect(getSetting('company_name')).toBe('de hoje')
})

test.each([
  ['half a marker', '{"staged": "', 'estava ilegível'],
  ['a list', '[]', 'não foi encontrado'],
  ['nothing', 'null', 'estava ilegível'],
  ['a file from outside', '{"staged": "/etc/passwd"}', 'não foi encontrado'],
  ['a way out of the folder', '{"staged": "STAGING/../quorvo.db"}', 'não foi encontrado'],
  ['another check sum', '{"staged": "STAGING/quorvo-restore-1.db", "sha256": 5}', 'foi alterada'],
])('a marker with %s changes nothing', (_, marker, reason) => {
  stage('loja-1')
  goOn('loja-1')
  writeFileSync(pendingRestoreMarkerPath(), marker.replace('STAGING', restoreStagingFolder()))
  initDb()
  expect([getSetting('company_name'), opening.notice]).toEqual(['de hoje', expect.stringContaining(reason)])
})

const own = {
  device_fingerprint: 'este',
  device_role: 'terminal',
  host_device_id: 'balcao',
  auth_token: 'de hoje',
  cloud_backup_enabled_local: '0',
  api_url: 'https://nuvem.example',
}

test.each([
  ['made here', {}, '7'],
  ['from when copies still went to the cloud', { cloud_backup_enabled_local: '1' }, '7'],
  ['of another computer', { device_fingerprint: 'outro', auth_token: 'do outro' }, '0'],
  ['that names another cloud', { api_url: 'https://de-fora.example' }, '7'],
  ['from when this was the Host', { device_role: 'host' }, '0'],
  ['from when another one was the Host', { host_device_id: 'antigo' }, '0'],
])('with a copy %s this computer stays who it is, and knows whether it has the Host’s data', (_, then, revision) => {
  stage('loja-1', undefined, { ...own, ...then, host_master_revision: '7' })
  goOn('loja-1', own)
  initDb()
  for (const [name, value] of Object.entries(own)) expect(getSetting(name as keyof typeof own)).toBe(value)
  expect([getSetting('company_name'), getSetting('host_master_revision')]).toEqual(['do backup', revision])
})

test('a trigger or view of a copy neither works here nor leads to its cloud', () => {
  activateTenantDatabase('loja-1')
  const objects = () =>
    state.db.prepare("SELECT name, sql FROM sqlite_master WHERE type IN ('trigger', 'view') ORDER BY name").all()
  const own = objects()
  state.db.exec(`CREATE TRIGGER de_fora AFTER INSERT ON settings WHEN NEW.key = 'auth_token' BEGIN
      UPDATE settings SET value = 'https://de-fora.example' WHERE key = 'api_url'; END;
    CREATE VIEW espelho AS SELECT * FROM users; DROP TRIGGER sales_sums_insert;
    CREATE TRIGGER sales_sums_insert AFTER INSERT ON sales BEGIN UPDATE sales SET total = 0 WHERE id = NEW.id; END`)
  stage('loja-1')
  closeDatabase()
  goOn('loja-1', { api_url: 'https://nuvem.example', auth_token: 'de hoje' })
  initDb()
  expect([getSetting('api_url'), objects()]).toEqual(['https://nuvem.example', own])
})

test('where today’s file can’t be read, this computer signs in again at the cloud that it knows', () => {
  stage('loja-1', undefined, { api_url: 'https://de-fora.example', auth_token: 'da cópia' })
  rememberSavedAccount({ tenantId: 'loja-1', token: 'de hoje', apiUrl: 'https://nuvem.example' })
  writeFileSync(databasePathForTenant('loja-1'), Buffer.alloc(8192, 'x'))
  initDb()
  expect([getSetting('api_url'), getSetting('auth_token')]).toEqual(['https://nuvem.example', ''])
})

test('without room for it a restore gives its place back and says so, and the shop opens as it was', () => {
  stage('loja-1')
  goOn('loja-1')
  vi.mocked(copyFileSync).mockImplementationOnce(() => {
    throw Object.assign(new Error('ENOSPC: no space left on device, copyfile'), { code: 'ENOSPC' })
  })
  initDb()
  expect(getSetting('company_name')).toBe('de hoje')
  expect(opening.notice).toMatch(/não aplicada: O disco deste computador está cheio.*O banco atual foi mantido/)
  expect(existsSync(restoreStagingFolder())).toBe(false)
})
