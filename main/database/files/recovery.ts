import { randomBytes } from 'node:crypto'
import { closeSync, existsSync, fsyncSync, mkdirSync, openSync, renameSync, statSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, relative, resolve } from 'node:path'
import { failureCode, messageOf } from '../../frame/failure'
import { writeWhole } from '../companies/active-account'
import { PdvDatabase } from '../connection'
import { type Copy, inspectCopy, newestBackup } from './backups'
import { type MissingSales, missingInGaps, missingSince } from './missing-sales'
import { type Gap, rebuildFromRows } from './rebuild'
import { copyBlocks, copySqliteFamily, fileStamp, removeSideFiles, removeSqliteFamily, sideFiles } from './sqlite-file'

export type RecoveryResult = {
  recovered: true
  targetPath: string
  sourcePath: string
  sourceLabel: string
  sourceModifiedAt: string
  operationalRows: number
  /** What was sold and is not in the database any more; null when nothing is known to be missing. */
  missingSales: MissingSales | null
  quarantineDirectory: string
  recoveredAt: string
}

export const repairedLabel = 'banco principal reparado'

type Source = Copy & { label: string; missingSales: MissingSales | null }

type RecoveryOptions = {
  targetPath: string
  userDataPath: string
  tenantId?: string
  logger?: (text: string) => void
}

/**
 * Gives a company whose database is damaged one that works: the same one repaired, and only where that fails its newest
 * backup. The damaged files are moved aside and kept; when anything fails they return to where they stood.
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
  const incoming = join(dirname(target), `.quorvo-recovery-${stamp}-${randomBytes(3).toString('hex')}.db`)
  const backup = () => newestBackup(target, home, company)
  try {
    const source = repaired(target, incoming, company, backup, logger) ?? copied(target, incoming, company, backup())
    if (!source)
      throw new Error(
        `Nenhum banco local íntegro foi encontrado para recuperação automática. O banco com defeito continua em ${target} e não foi alterado.`,
      )
    flush(incoming)

    const quarantine = join(home, 'database-recovery', `io-error-${stamp}`)
    const moved = moveAside(target, quarantine)
    try {
      renameSync(incoming, target)
      if (!inspectCopy(target, company, true)) throw new Error('O banco restaurado falhou na conferência final.')
      const result: RecoveryResult = {
        recovered: true,
        targetPath: target,
        sourcePath: source.filePath,
        sourceLabel: source.label,
        sourceModifiedAt: new Date(source.mtimeMs).toISOString(),
        operationalRows: source.operationalRows,
        missingSales: source.missingSales,
        quarantineDirectory: quarantine,
        recoveredAt: new Date().toISOString(),
      }
      writeWhole(join(home, 'last-automatic-io-recovery.json'), JSON.stringify(result, null, 2))
      logger(`Banco recuperado de ${source.label}; original isolado em ${quarantine}.`)
      return result
    } catch (error) {
      removeSqliteFamily(target)
      moveBack(moved)
      throw error
    }
  } finally {
    removeSqliteFamily(incoming)
  }
}

type FindBackup = () => Copy | undefined

/** The database itself, with all that can be read of it. Null when that is nothing. */
function repaired(
  target: string,
  incoming: string,
  company: string,
  backup: FindBackup,
  logger: (text: string) => void,
): Source | null {
  if (!existsSync(target)) return null
  const { mtimeMs } = statSync(target)
  const work = `${incoming}.work`
  const ways: [name: string, repair: () => Gap[]][] = [
    ['índices refeitos', () => reindexed(target, incoming)],
    ['linhas copiadas', () => rebuildFromRows(copyInOneFile(target, work), incoming, () => backup()?.filePath)],
    ['sem WAL/SHM', () => reindexed(target, incoming, false)],
  ]
  try {
    for (const [name, repair] of ways) {
      try {
        removeSqliteFamily(incoming)
        const gaps = repair()
        const copy = inspectCopy(incoming, company, true)
        if (copy) {
          logger(`Banco reparado a partir dele mesmo: ${name}.`)
          const missingSales = missingInGaps(incoming, gaps, mtimeMs)
          return { ...copy, filePath: target, mtimeMs, label: repairedLabel, missingSales }
        }
      } catch (error) {
        // Somebody else's hand is on the file, or the disk is full: no reason to go back to an old backup.
        if (/^(EACCES|EPERM|EBUSY|ENOSPC|SQLITE_FULL)$/.test(failureCode(error))) throw error
        logger(`Reparo (${name}) não foi possível: ${messageOf(error)}`)
      }
    }
    return null
  } finally {
    removeSqliteFamily(work)
  }
}

/** Most damage lies in an index, and all of those can be made anew. */
function reindexed(target: string, copy: string, withLog = true): Gap[] {
  copyInOneFile(target, copy, withLog)
  const db = new PdvDatabase(copy)
  try {
    db.exec('REINDEX')
    db.pragma('wal_checkpoint(TRUNCATE)')
  } finally {
    db.close()
  }
  return []
}

function copied(target: string, incoming: string, company: string, backup: Copy | undefined): Source | null {
  if (!backup) return null
  copyInOneFile(backup.filePath, incoming)
  if (!inspectCopy(incoming, company, true)) throw new Error('A cópia preparada não passou na verificação SQLite.')
  return { ...backup, label: 'backup local validado', missingSales: missingSince(backup, target) }
}

function copyInOneFile(source: string, copy: string, withLog = true): string {
  try {
    copySqliteFamily(source, copy)
  } catch (error) {
    if (failureCode(error) !== 'EIO') throw error
    for (const side of ['', '-wal']) if (existsSync(source + side)) copyBlocks(source + side, copy + side)
  }
  if (!withLog) removeSideFiles(copy)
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
  return copy
}

/** What takes the damaged file's place must survive the next power cut. */
function flush(path: string): void {
  const file = openSync(path, 'r+')
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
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
