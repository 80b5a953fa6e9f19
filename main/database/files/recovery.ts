import { randomBytes } from 'node:crypto'
import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, relative, resolve } from 'node:path'
import { messageOf } from '../../frame/failure'
import { sameTenant, tenantBackupKey, writeWhole } from '../companies/active-account'
import { PdvDatabase } from '../connection'
import {
  copySqliteFamily,
  countRows,
  fileStamp,
  quickCheck,
  readSqliteFile,
  removeSideFiles,
  removeSqliteFamily,
  sideFiles,
  sqliteLooksValid,
  sqliteReadSetting,
} from './sqlite-file'

const RECOVERABLE_OPEN_ERROR =
  /disk I\/O|SQLITE_IOERR|database disk image is malformed|SQLITE_CORRUPT|file is not a database|SQLITE_NOTADB|unable to open database file/i

/** Whether a failed opening is the file's fault, so that an intact copy may take its place. */
export const recoverableOpenError = (error: unknown): boolean =>
  RECOVERABLE_OPEN_ERROR.test(`${messageOf(error)} ${(error as { code?: string })?.code ?? ''}`)

export type RecoveryResult = {
  recovered: true
  targetPath: string
  sourcePath: string
  sourceLabel: string
  sourceModifiedAt: string
  operationalRows: number
  quarantineDirectory: string
  recoveredAt: string
}

type Candidate = { filePath: string; tenantId: string; operationalRows: number; size: number; mtimeMs: number }
type Ranked = Candidate & { priority: number; label: string; trustedWithoutTenant: boolean }

type RecoveryOptions = {
  targetPath: string
  userDataPath: string
  tenantId?: string
  logger?: (text: string) => void
}

const mostFilesPerRoot = 300
const countedTables = ['sales', 'sale_items', 'products', 'customers', 'cash_sessions', 'cash_movements']

/**
 * Puts the best intact copy in the place of a database that cannot be opened. The damaged files are moved aside and
 * kept; when anything fails they return to where they stood.
 */
export function recoverSqliteAfterIoFailure({
  targetPath,
  userDataPath,
  tenantId = '',
  logger = () => {},
}: RecoveryOptions): RecoveryResult {
  if (!targetPath || !userDataPath) throw new Error('Recuperação SQLite sem configuração válida.')
  const target = resolve(targetPath)
  const home = resolve(userDataPath)
  const company = tenantId.trim()
  const inside = relative(home, target)
  if (inside.startsWith('..') || isAbsolute(inside)) throw new Error('Banco fora da pasta segura do QuorvoOnline.')

  const stamp = fileStamp()
  const unique = `${stamp}-${randomBytes(3).toString('hex')}`
  const staging = join(home, 'database-recovery-staging')
  mkdirSync(staging, { recursive: true })
  const snapshot = join(staging, `current-main-${unique}.db`)
  const incoming = join(dirname(target), `.quorvo-recovery-${unique}.db`)

  try {
    const chosen = bestCopy({ target, home, company, snapshot, logger })
    if (!chosen)
      throw new Error(
        `Nenhum banco local íntegro foi encontrado para recuperação automática. O banco com defeito continua em ${target} e não foi alterado.`,
      )

    mkdirSync(dirname(target), { recursive: true })
    copyInOneFile(chosen.filePath, incoming)
    if (!inspectCandidate(incoming, company, chosen.trustedWithoutTenant))
      throw new Error('A cópia preparada não passou na verificação SQLite.')

    const quarantine = join(home, 'database-recovery', `io-error-${stamp}`)
    const moved = moveAside(target, quarantine)
    try {
      renameSync(incoming, target)
      if (!inspectCandidate(target, company, true)) throw new Error('O banco restaurado falhou na conferência final.')
      const result: RecoveryResult = {
        recovered: true,
        targetPath: target,
        sourcePath: chosen.filePath,
        sourceLabel: chosen.label,
        sourceModifiedAt: new Date(chosen.mtimeMs).toISOString(),
        operationalRows: chosen.operationalRows,
        quarantineDirectory: quarantine,
        recoveredAt: new Date().toISOString(),
      }
      writeWhole(join(home, 'last-automatic-io-recovery.json'), JSON.stringify(result, null, 2))
      logger(`Banco recuperado de ${chosen.label}; original isolado em ${quarantine}.`)
      return result
    } catch (error) {
      removeSqliteFamily(target)
      moveBack(moved)
      throw error
    }
  } finally {
    removeSqliteFamily(incoming)
    removeSqliteFamily(snapshot)
  }
}

type Search = {
  target: string
  home: string
  company: string
  snapshot: string
  logger: (text: string) => void
}

function bestCopy({ target, home, company, snapshot, logger }: Search): Ranked | undefined {
  const found: Ranked[] = []
  if (existsSync(target)) {
    try {
      const own = ownCopy(target, snapshot, company)
      if (own) found.push({ ...own, priority: 3, label: 'banco principal sem WAL/SHM', trustedWithoutTenant: true })
    } catch (error) {
      logger(`Cópia direta do banco principal indisponível: ${messageOf(error)}`)
    }
  }

  const own = [join(dirname(target), 'backups'), join(home, 'backups', tenantBackupKey(company))]
  const seen = new Set([target, snapshot].map(path => path.toLowerCase()))
  for (const root of new Set([...own, join(home, 'backups')])) {
    const trustedWithoutTenant = own.includes(root)
    for (const filePath of databaseFiles(root)) {
      const key = filePath.toLowerCase()
      if (seen.has(key)) continue
      seen.add(key)
      const copy = inspectCandidate(filePath, company, trustedWithoutTenant)
      // Yesterday's backup goes before the copy from the last update, wherever each of them lies.
      const priority = trustedWithoutTenant ? 2 : 1
      if (copy) found.push({ ...copy, priority, label: 'backup local validado', trustedWithoutTenant })
    }
  }
  return found.sort(
    (a, b) =>
      b.priority - a.priority || b.mtimeMs - a.mtimeMs || b.operationalRows - a.operationalRows || b.size - a.size,
  )[0]
}

/** The failed database itself: the last sales may stand in its log alone, so that goes only when it is what is damaged. */
function ownCopy(target: string, snapshot: string, company: string): Candidate | null {
  copyInOneFile(target, snapshot)
  let own = inspectCandidate(snapshot, company, true)
  if (!own) {
    removeSideFiles(snapshot)
    copyFileSync(target, snapshot)
    own = inspectCandidate(snapshot, company, true)
  }
  return own && { ...own, mtimeMs: statSync(target).mtimeMs }
}

function copyInOneFile(source: string, copy: string): void {
  copySqliteFamily(source, copy)
  try {
    const db = new PdvDatabase(copy)
    try {
      db.pragma('wal_checkpoint(TRUNCATE)')
    } finally {
      db.close()
    }
  } catch {
    // The inspection tells what the copy is worth.
  }
}

function databaseFiles(root: string): string[] {
  const files: string[] = []
  const folders = [root]
  while (folders.length && files.length < mostFilesPerRoot) {
    const folder = folders.pop()!
    try {
      for (const entry of readdirSync(folder, { withFileTypes: true })) {
        const path = join(folder, entry.name)
        if (entry.isDirectory()) folders.push(path)
        else if (entry.isFile() && /\.db$/i.test(entry.name) && files.length < mostFilesPerRoot) files.push(path)
      }
    } catch {
      // A folder that cannot be read holds no copy for us.
    }
  }
  return files
}

/** What an intact copy holds; null for one that is damaged or may belong to another company. */
function inspectCandidate(filePath: string, expectedTenant = '', trustedWithoutTenant = false): Candidate | null {
  if (!sqliteLooksValid(filePath)) return null
  try {
    return readSqliteFile(filePath, db => {
      if (quickCheck(db) !== 'ok') return null
      const tenantId = sqliteReadSetting(db, 'tenant_id')
      if (expectedTenant && (tenantId ? !sameTenant(tenantId, expectedTenant) : !trustedWithoutTenant)) return null
      const { size, mtimeMs } = statSync(filePath)
      const operationalRows = countedTables.reduce((sum, table) => sum + countRows(db, table), 0)
      return { filePath, tenantId, operationalRows, size, mtimeMs }
    })
  } catch {
    return null
  }
}

type Move = { from: string; to: string }

/** Moves a database and its side files into a folder, all of them or none. */
export function moveAside(target: string, folder: string): Move[] {
  mkdirSync(folder, { recursive: true })
  const moved: Move[] = []
  try {
    for (const from of [target, ...sideFiles.map(side => target + side)]) {
      if (!existsSync(from)) continue
      const to = join(folder, basename(from))
      renameSync(from, to)
      moved.push({ from, to })
    }
    return moved
  } catch (error) {
    moveBack(moved)
    throw error
  }
}

function moveBack(moved: Move[]): void {
  for (const { from, to } of [...moved].reverse()) if (!existsSync(from)) renameSync(to, from)
}
