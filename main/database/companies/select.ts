import { mkdirSync, readdirSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { documentOf } from '../../../common/documents'
import { originalFolders } from '../../frame/original-folders'
import { state } from '../../frame/state'
import type { Db } from '../connection'
import {
  copySqliteFamily,
  countRows,
  fileStamp,
  readSqliteFile,
  sqliteLooksValid,
  sqliteReadSetting,
} from '../files/sqlite-file'
import { passUsedNumbers } from '../files/used-numbers'
import { activeTenantId, databasePathForTenant, sameTenant } from './active-account'

export type DatabaseProfile = {
  filePath: string
  valid: boolean
  score: number
  operationalRows: number
  identityScore: number
  tenantId: string
  authToken: string
  companyName: string
  companyDocument: string
  onboardingCompleted: boolean
  counts?: Record<string, number>
  size: number
  mtimeMs: number
}

export type DatabaseChoice = {
  path: string
  /** The older installation's file that was copied in, or ''. */
  recoveredFrom: string
  replacedEmptyDatabase?: boolean
  recoveredSameAccount?: boolean
}

const tableWeights = {
  sales: 40,
  sale_items: 8,
  products: 12,
  customers: 6,
  purchases: 8,
  purchase_items: 4,
  fiscal_documents: 10,
  fiscal_queue: 5,
  cash_sessions: 6,
  cash_movements: 4,
  credit_sales: 5,
}
const mostRowsWeighed = 5000

const unreadable = (filePath: string): DatabaseProfile => ({
  filePath,
  valid: false,
  score: 0,
  operationalRows: 0,
  identityScore: 0,
  tenantId: '',
  authToken: '',
  companyName: '',
  companyDocument: '',
  onboardingCompleted: false,
  size: 0,
  mtimeMs: 0,
})

/** Whose data a file holds and how much of them. */
export function sqliteDatabaseProfile(filePath: string): DatabaseProfile {
  if (!sqliteLooksValid(filePath)) return unreadable(filePath)
  try {
    const { size, mtimeMs } = statSync(filePath)
    return { filePath, valid: true, size, mtimeMs, ...readSqliteFile(filePath, contentOf) }
  } catch {
    return unreadable(filePath)
  }
}

function contentOf(db: Db) {
  const existing = new Set(db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all())
  const counts: Record<string, number> = {}
  let rowScore = 0
  for (const [table, weight] of Object.entries(tableWeights)) {
    if (!existing.has(table)) continue
    counts[table] = countRows(db, table)
    rowScore += Math.min(counts[table], mostRowsWeighed) * weight
  }
  const tenantId = sqliteReadSetting(db, 'tenant_id')
  const authToken = readableToken(sqliteReadSetting(db, 'auth_token'))
  const companyName = sqliteReadSetting(db, 'company_name')
  const companyDocument = documentOf(sqliteReadSetting(db, 'company_document'))
  const onboardingCompleted = sqliteReadSetting(db, 'onboarding_completed') === '1'
  const identityScore =
    (tenantId ? 80 : 0) +
    (authToken ? 50 : 0) +
    (companyDocument ? 30 : 0) +
    (companyName ? 10 : 0) +
    (onboardingCompleted ? 5 : 0)
  return {
    score: rowScore + identityScore,
    operationalRows: Object.values(counts).reduce((sum, count) => sum + count, 0),
    identityScore,
    tenantId,
    authToken,
    companyName,
    companyDocument,
    onboardingCompleted,
    counts,
  }
}

/** Two protected forms of one token never look alike, so they are compared opened where this computer can. */
function readableToken(stored: string): string {
  if (!stored.startsWith('v1:')) return stored
  try {
    return state.desktop.unprotect(Buffer.from(stored.slice(3), 'base64')) || stored
  } catch {
    return stored
  }
}

/** Whether the second file may stand in for the first: the same company, or a first one that nobody used yet. */
function sqliteProfilesCompatible(current: DatabaseProfile, other: DatabaseProfile): boolean {
  if (!current.valid || !other.valid) return false
  if (current.tenantId && other.tenantId) return sameTenant(current.tenantId, other.tenantId)
  if (current.companyDocument && other.companyDocument) return current.companyDocument === other.companyDocument
  if (current.authToken && other.authToken) return current.authToken === other.authToken
  return !current.tenantId && !current.authToken && !current.companyDocument && current.operationalRows <= 1
}

const earlierFolders = [
  'QuorvoOnline',
  'quorvoonline',
  'quorvoonline-desktop',
  'QuorvoOnline Desktop',
  'Quorvo Online',
  'app-quorvoonline',
]

/** Where earlier installations kept their database. Whether the files exist is not asked here. */
function legacyDatabaseCandidates(): string[] {
  const roots = [
    originalFolders.userData,
    state.desktop.folder('appData'),
    process.env.LOCALAPPDATA || join(homedir(), 'AppData', 'Local'),
  ].filter(Boolean)
  const paths = roots.flatMap(root => [
    join(root, 'quorvo.db'),
    ...[...earlierFolders, ...ownFolders(root)].map(folder => join(root, folder, 'quorvo.db')),
  ])
  return [...new Set(paths.map(path => resolve(path)))]
}

function ownFolders(root: string): string[] {
  try {
    return readdirSync(root, { withFileTypes: true })
      .filter(entry => entry.isDirectory() && /quorvo.*online/i.test(entry.name))
      .map(entry => entry.name)
  } catch {
    return []
  }
}

/**
 * Decides which file is the active company's, and brings an earlier installation's data into a file that has none.
 * Right after a restore the file is exactly what its owner chose, so nothing is brought in.
 */
export function resolvePersistentDatabasePath({ justRestored = false } = {}): DatabaseChoice {
  const company = activeTenantId()
  const path = databasePathForTenant(company)
  const stays: DatabaseChoice = { path, recoveredFrom: '' }
  mkdirSync(dirname(path), { recursive: true })
  if (justRestored) return stays

  const present = sqliteLooksValid(path)
  // A damaged file is never written over: its opening finds the best copy and keeps the damaged one.
  if (!present && (statSync(path, { throwIfNoEntry: false })?.size ?? 0) > 0) return stays

  // Almost always there is none, or one that was taken in long ago, and then nothing needs to be counted.
  const elsewhere = legacyDatabaseCandidates().filter(file => file !== resolve(path) && sqliteLooksValid(file))
  if (!elsewhere.length) return stays
  const known = present ? readSetting(path, 'database_recovered_from') : ''
  const candidates = elsewhere
    .filter(file => file !== known)
    .map(sqliteDatabaseProfile)
    .filter(profile => profile.valid && (!company || sameTenant(profile.tenantId, company)))
    .sort(
      (a, b) => b.score - a.score || b.operationalRows - a.operationalRows || b.size - a.size || b.mtimeMs - a.mtimeMs,
    )
  if (!candidates.length || (present && emptiedOnPurpose(path))) return stays
  if (!present) {
    const best = candidates[0]!
    copySqliteFamily(best.filePath, path)
    passUsedNumbers(path)
    return { path, recoveredFrom: best.filePath, replacedEmptyDatabase: false }
  }

  const current = sqliteDatabaseProfile(path)
  const best = candidates.find(candidate => sqliteProfilesCompatible(current, candidate))
  if (!best) return stays
  const emptyLike = current.operationalRows <= 1 && current.score <= Math.max(180, current.identityScore + 80)
  const richer = best.operationalRows >= 2 && best.score > current.score + 25
  const sameAccount =
    (!!current.tenantId && sameTenant(current.tenantId, best.tenantId)) ||
    (!!current.companyDocument && current.companyDocument === best.companyDocument)
  const muchLarger = best.operationalRows > Math.max(5, 2 * current.operationalRows)
  if (!richer || !(emptyLike || (sameAccount && muchLarger))) return stays

  copySqliteFamily(path, join(dirname(path), 'backups', `quorvo-before-legacy-recovery-${fileStamp()}.db`))
  copySqliteFamily(best.filePath, path)
  passUsedNumbers(path)
  return {
    path,
    recoveredFrom: best.filePath,
    replacedEmptyDatabase: emptyLike,
    recoveredSameAccount: sameAccount,
  }
}

function readSetting(path: string, key: string): string {
  try {
    return readSqliteFile(path, db => sqliteReadSetting(db, key))
  } catch {
    return ''
  }
}

/** After a cleanup or a restore a database holds little because its owner wanted it so. */
function emptiedOnPurpose(path: string): boolean {
  try {
    return readSqliteFile(path, db => {
      if (sqliteReadSetting(db, 'database_restored_at')) return true
      return !!db
        .prepare(
          `SELECT 1 FROM audit_logs WHERE action LIKE 'data.cleanup.%'
           OR action IN ('backup.restore.staged', 'backup.restore_cloud.staged', 'backup.restore_selective.completed')
           LIMIT 1`,
        )
        .get()
    })
  } catch {
    return false
  }
}
