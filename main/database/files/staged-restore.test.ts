import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyComputer } from '../../../tests/empty-computer'
import { runtimeLogPath } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { databasePathForTenant } from '../companies/active-account'
import { activateTenantDatabase, closeDatabase } from '../companies/switch'
import { initDb } from '../open'
import { pendingRestoreMarkerPath, restoreStagingFolder } from './staged-restore'

emptyComputer()

/** The open company's database as it is now, waiting to be put back at the next opening. */
function stage(company: string, spoil = (bytes: Buffer) => bytes): void {
  activateTenantDatabase(company)
  setSetting('tenant_id', company)
  setSetting('company_name', 'do backup')
  closeDatabase()
  const bytes = readFileSync(databasePathForTenant(company))
  const staged = join(restoreStagingFolder(), 'quorvo-restore-1.db')
  mkdirSync(restoreStagingFolder(), { recursive: true })
  writeFileSync(staged, spoil(bytes))
  const sha256 = createHash('sha256').update(bytes).digest('hex')
  writeFileSync(pendingRestoreMarkerPath(), JSON.stringify({ staged, sourceLabel: 'local:a.db', sha256 }))
}

/** What the shop did between the backup and the restart. */
function goOn(company: string): void {
  const marker = readFileSync(pendingRestoreMarkerPath())
  rmSync(pendingRestoreMarkerPath())
  activateTenantDatabase(company)
  setSetting('tenant_id', company)
  setSetting('company_name', 'de hoje')
  closeDatabase()
  writeFileSync(pendingRestoreMarkerPath(), marker)
}

test('a staged restore replaces the database, and the replaced one is kept', () => {
  stage('loja-1')
  goOn('loja-1')
  initDb()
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
