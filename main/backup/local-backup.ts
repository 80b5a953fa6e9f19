import { createHash } from 'node:crypto'
import { cpSync, existsSync, linkSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { fileStamp, removeSideFiles, removeSqliteFamily } from '../database/files/sqlite-file'
import { localDateKey } from '../frame/clock'
import { accountSettingKey, accountStorageKey, deviceFingerprint, getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { replaceWhole } from '../frame/whole-file'
import { makeBeside } from '../reports/reading/beside'
import { noteCopyRefusal } from './overdue'
import type { BackupKind, ChangeAhead, CloudBackupRecord, LocalBackup } from './records'
import { type CloudOutcome, sendDaysCopy } from './remote/days-copy'

/* The ways back from a change that somebody may regret. Routine copies never push them out. */

/** Only a person deletes these. */
export const beforeCleanup = 'antes-limpeza'
export const beforeProfileChange = 'before-business-model-change'
export const beforeCostRepair = 'antes-correcao-custos'
export const beforeRestore = 'antes-restauracao'

type Kind = ChangeAhead | 'daily'

/** How many copies of each kind stay: the newest. */
const mostOfKind: Record<Kind, number> = {
  daily: 10,
  pre_update: 3,
  [beforeCleanup]: Number.POSITIVE_INFINITY,
  [beforeProfileChange]: 10,
  [beforeCostRepair]: 10,
  [beforeRestore]: 10,
}
const kinds = Object.keys(mostOfKind) as Kind[]

/** A daily copy stands for its day; each of the other kinds is a file of its own. */
const kindOf = (type: string): Kind => kinds.find(kind => type.startsWith(kind)) ?? 'daily'
const kindOfFile = (name: string): Kind => kinds.find(kind => name.includes(`-${kind}-`)) ?? 'daily'

function madeFor(name: string): { backupType: BackupKind; before?: ChangeAhead } {
  const kind = kindOfFile(name)
  if (kind !== 'daily') return { backupType: 'pre_update', before: kind }
  return { backupType: name.includes('-manual-') ? 'manual' : 'automatic' }
}

/** Every company and every computer has a folder of its own. */
export function backupDirectory(): string {
  const computer = createHash('sha256').update(deviceFingerprint()).digest('hex').slice(0, 12)
  const folder = join(state.desktop.folder('userData'), 'backups', accountStorageKey(), `cash-${computer}`)
  mkdirSync(folder, { recursive: true })
  takeOlderCopies(folder)
  return folder
}

/** Earlier programs kept the copies of all computers in the company's folder. They stay there, too. */
function takeOlderCopies(folder: string): void {
  const taken = accountSettingKey('backup_folder_migrated_v620')
  if (getSetting(taken) === '1') return
  try {
    for (const entry of readdirSync(dirname(folder), { withFileTypes: true })) {
      const [from, to] = [join(dirname(folder), entry.name), join(folder, entry.name)]
      if (!entry.isFile() || !entry.name.endsWith('.db') || existsSync(to)) continue
      // Both names for one file: years of copies would take minutes and fill the disk.
      try {
        linkSync(from, to)
      } catch {
        const unfinished = `${to}.${process.pid}-older.tmp`
        cpSync(from, unfinished, { preserveTimestamps: true })
        renameSync(unfinished, to)
      }
    }
  } catch {
    // What cannot be read stays where it is.
  }
  setSetting(taken, '1')
}

function backupPath(type: string, moment: Date): string {
  const folder = backupDirectory()
  const kind = kindOf(type)
  if (kind === 'daily') return daysCopy(localDateKey(moment))
  const path = (at: number) => join(folder, `quorvo-${kind}-${fileStamp(new Date(at))}.db`)
  let at = moment.getTime()
  while (existsSync(path(at))) at += 1000
  return path(at)
}

export const daysCopy = (day: string): string => join(backupDirectory(), `quorvo-daily-${day}.db`)

export type BackupResult = CloudOutcome & {
  fileName: string
  filePath: string
  sizeBytes: number
  /** Of the database, not of what the cloud gets. */
  sha256: string
  type: string
  createdAt: string
  day: string
  cloud: CloudBackupRecord | null
  replacedSameDay: boolean
}

/**
 * Copies the open company's database while the shop goes on selling. The copy takes its place only when it is whole and
 * the company is still the same. The first one of a day goes to the cloud, too; whatever becomes of that, this one stands.
 */
export async function createLocalBackup(type = 'manual', cloud = true): Promise<BackupResult> {
  const company = tenantRequestContext()
  if (!state.databaseOpen || !existsSync(state.databasePath))
    throw new Error('Banco de dados ainda não está disponível.')
  const started = new Date()
  const filePath = backupPath(type, started)
  const sha256 = await replaceWhole(filePath, async target => {
    const written = await makeBeside('databaseCopy', { source: state.databasePath, target })
    assertTenantRequestContext(company)
    // Whoever looked into the earlier copy may have left changes beside it, which SQLite would read into this one.
    removeSideFiles(filePath)
    return Buffer.from(written).toString()
  })
  assertTenantRequestContext(company)

  const createdAt = started.toISOString()
  const day = localDateKey(started)
  const daily = kindOf(type) === 'daily'
  setSetting(accountSettingKey('last_backup_at'), createdAt)
  noteCopyRefusal('')
  if (daily) setSetting(accountSettingKey('last_local_backup_day'), day)
  const { size: sizeBytes } = statSync(filePath)
  const sent = cloud && daily ? await sendDaysCopy(filePath, day, type) : {}
  pruneLocalBackups()
  return {
    fileName: basename(filePath),
    filePath,
    sizeBytes,
    sha256,
    type,
    createdAt,
    day,
    cloud: null,
    replacedSameDay: daily,
    ...sent,
  }
}

/** The copies on this computer, the newest first. */
export function localBackupRows(): LocalBackup[] {
  const folder = backupDirectory()
  return readdirSync(folder)
    .filter(name => name.endsWith('.db'))
    .flatMap(name => {
      const filePath = join(folder, name)
      const file = statSync(filePath, { throwIfNoEntry: false })
      return file?.isFile() ? [{ name, filePath, size: file.size, changed: file.mtime }] : []
    })
    .sort((one, other) => other.changed.getTime() - one.changed.getTime())
    .map(({ name, filePath, size, changed }) => ({
      id: name,
      fileName: name,
      filePath,
      sizeBytes: size,
      createdAt: changed.toISOString(),
      source: 'local',
      ...madeFor(name),
      day: /\d{8}/.exec(name)?.[0] ?? localDateKey(changed),
      restorable: true,
    }))
}

export function pruneLocalBackups(): void {
  const seen = new Map<Kind, number>()
  for (const { fileName, filePath } of localBackupRows()) {
    const kind = kindOfFile(fileName)
    seen.set(kind, (seen.get(kind) ?? 0) + 1)
    if (seen.get(kind)! > mostOfKind[kind]) remove(filePath)
  }
  // What a program left that was ended while it copied; the own ones may still be written.
  const folder = backupDirectory()
  for (const name of readdirSync(folder))
    if (/\.db\.\d+-\w+\.tmp(-journal)?$/.test(name) && !name.includes(`.db.${process.pid}-`)) remove(join(folder, name))
}

function remove(path: string): void {
  try {
    removeSqliteFamily(path)
  } catch {
    // Somebody has it open; next time.
  }
}
