import { existsSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, relative, resolve } from 'node:path'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { PdvDatabase } from '../connection'
import { type Copy, inspectCopy, newestBackup } from './backups'
import { noteRecovery } from './last-recovery'
import { type Losses, lossesInGaps, missingSince } from './losses'
import { type Rebuilt, rebuildFromRows } from './rebuild'
import {
  copyAsItStands,
  copyWhatIsReadable,
  fileStamp,
  flush,
  hasTornLog,
  isReadable,
  removeSideFiles,
  removeSqliteFamily,
  sideFiles,
} from './sqlite-file'
import { restoreTableList } from './table-list'
import { hasLostSector } from './table-pages'
import { passUsedNumbers } from './used-numbers'

export type RecoveryResult = Losses & {
  recovered: true
  targetPath: string
  sourcePath: string
  sourceLabel: string
  sourceModifiedAt: string
  operationalRows: number
  /** Where the damaged files are kept; '' when there were none. */
  quarantineDirectory: string
  recoveredAt: string
}

export const repairedLabel = 'banco principal reparado'
export const noCopyFound = 'NO_COPY_FOUND'

type Source = Copy & Losses & { label: string }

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
  const incoming = `${target}.repairing`
  const ready = join(dirname(target), 'backups', `quorvo-repaired-${stamp}.db`)
  const backup = () => newestBackup(target, home, company)
  try {
    const source = repaired(target, incoming, company, backup, logger) ?? copied(target, incoming, company, backup())
    if (!source)
      throw new Failure(
        noCopyFound,
        `Nenhum banco local íntegro foi encontrado para recuperação automática. O banco com defeito continua em ${target} e não foi alterado.`,
      )
    passUsedNumbers(incoming)
    flush(incoming)

    // Among the backups it is found by a start that finds no database: the power may fail between the next two moves.
    mkdirSync(dirname(ready), { recursive: true })
    renameSync(incoming, ready)
    const quarantine = join(home, 'database-recovery', `io-error-${stamp}`)
    const moved = moveAside(target, quarantine)
    try {
      renameSync(ready, target)
      if (!inspectCopy(target, company, true)) throw new Error('O banco restaurado falhou na conferência final.')
      const result: RecoveryResult = {
        recovered: true,
        targetPath: target,
        sourcePath: source.filePath,
        sourceLabel: source.label,
        sourceModifiedAt: new Date(source.mtimeMs).toISOString(),
        operationalRows: source.operationalRows,
        missingSales: source.missingSales,
        incomplete: source.incomplete,
        quarantineDirectory: moved.length ? quarantine : '',
        recoveredAt: new Date().toISOString(),
      }
      noteRecovery(home, result)
      logger(`Banco recuperado de ${source.label}; original isolado em ${quarantine}.`)
      return result
    } catch (error) {
      removeSqliteFamily(target)
      moveBack(moved)
      throw error
    }
  } finally {
    removeSqliteFamily(incoming)
    removeSqliteFamily(ready)
  }
}

/** Puts what can still be read of a damaged copy in its place, and says what is missing; null when that is nothing. */
export function repairCopy(path: string, company: string, logger: (text: string) => void): Losses | null {
  const incoming = `${path}.repairing`
  try {
    // Other copies are of other days: what this one lacks stays missing.
    const source = repaired(path, incoming, company, () => undefined, logger)
    if (!source) return null
    flush(incoming)
    removeSqliteFamily(path)
    renameSync(incoming, path)
    return { missingSales: source.missingSales, incomplete: source.incomplete }
  } finally {
    removeSqliteFamily(incoming)
  }
}

type Way = [name: string, repair: () => Rebuilt]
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
  const work = `${incoming}-rows`
  const lacksLog = !isReadable(`${target}-wal`) || hasTornLog(target)
  const before = `${incoming}-before`
  const copyRows = (damaged: string) => {
    if (lacksLog) copyAsItStands(target, before)
    return rebuildFromRows(damaged, incoming, backup, lacksLog ? before : undefined)
  }
  const reindex: Way = ['índices refeitos', () => reindexed(target, incoming)]
  const ways: Way[] = [
    // Without a page of its log a file may be in order and lack the rows that had moved there.
    ...(lacksLog ? [] : [reindex]),
    ['linhas copiadas', () => copyRows(copyInOneFile(target, work))],
    [
      'linhas copiadas com a lista de tabelas guardada',
      () => copyRows(restoreTableList(copyInOneFile(target, work), target)),
    ],
    ['sem WAL/SHM', () => reindexed(target, incoming, false)],
  ]
  try {
    for (const [name, repair] of ways) {
      try {
        removeSqliteFamily(incoming)
        const rebuilt = repair()
        const copy = inspectCopy(incoming, company, true)
        if (copy) {
          logger(`Banco reparado a partir dele mesmo: ${name}.`)
          return {
            ...copy,
            filePath: target,
            mtimeMs,
            label: repairedLabel,
            ...lossesInGaps(incoming, { ...rebuilt, lacksLog: lacksLog || rebuilt.lacksLog }, mtimeMs),
          }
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
    removeSqliteFamily(before)
  }
}

/** Most damage lies in an index, and all of those can be made anew. */
function reindexed(target: string, copy: string, withLog = true): Rebuilt {
  copyInOneFile(target, copy, withLog)
  const db = new PdvDatabase(copy)
  try {
    db.exec('REINDEX')
    db.pragma('wal_checkpoint(TRUNCATE)')
    const roots = db.prepare<[], number>("SELECT rootpage FROM sqlite_master WHERE type = 'table'").pluck().all()
    if (hasLostSector(copy, roots)) throw new Error('Há setores apagados no meio das linhas.')
  } finally {
    db.close()
  }
  return { gaps: [], lacksLog: !withLog && !!statSync(`${target}-wal`, { throwIfNoEntry: false })?.size }
}

function copied(target: string, incoming: string, company: string, backup: Copy | undefined): Source | null {
  if (!backup) return null
  copyInOneFile(backup.filePath, incoming)
  if (!inspectCopy(incoming, company, true)) throw new Error('A cópia preparada não passou na verificação SQLite.')
  return { ...backup, label: 'backup local validado', missingSales: missingSince(backup, target), incomplete: null }
}

function copyInOneFile(source: string, copy: string, withLog = true): string {
  copyWhatIsReadable(source, copy)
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

type Move = { from: string; to: string }

/** Moves a database and its side files into a folder, all of them or none. */
export function moveAside(target: string, folder: string): Move[] {
  const moved: Move[] = []
  try {
    for (const from of [target, ...sideFiles.map(side => target + side)]) {
      if (!existsSync(from)) continue
      mkdirSync(folder, { recursive: true })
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
