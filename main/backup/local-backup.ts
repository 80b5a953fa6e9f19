import { createHash } from 'node:crypto'
import { createReadStream, existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { fileStamp, sqliteLooksValid } from '../database/files/sqlite-file'
import { localDateKey } from '../frame/clock'
import { accountSettingKey, accountStorageKey, deviceFingerprint, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { replaceWhole } from '../frame/whole-file'

/** Every company and every computer has a folder of its own. */
function backupDirectory(): string {
  const computer = createHash('sha256').update(deviceFingerprint()).digest('hex').slice(0, 12)
  const folder = join(state.desktop.folder('userData'), 'backups', accountStorageKey(), `cash-${computer}`)
  mkdirSync(folder, { recursive: true })
  return folder
}

/** The way back from a clean-up. It is nobody's routine copy: only a person deletes it. */
export const beforeCleanup = 'antes-limpeza'

/** How many copies of each kind stay: the newest. */
const mostOfKind = { daily: 10, pre_update: 3, [beforeCleanup]: Number.POSITIVE_INFINITY }

/** A daily copy stands for its day; each of the other kinds is a file of its own. */
const kindOf = (type: string): keyof typeof mostOfKind =>
  type === 'pre_update' ? type : type.startsWith(beforeCleanup) ? beforeCleanup : 'daily'

function backupPath(type: string, moment: Date): string {
  const folder = backupDirectory()
  const kind = kindOf(type)
  if (kind === 'daily') return join(folder, `quorvo-daily-${localDateKey(moment)}.db`)
  const path = (at: number) => join(folder, `quorvo-${kind}-${fileStamp(new Date(at))}.db`)
  let at = moment.getTime()
  while (existsSync(path(at))) at += 1000
  return path(at)
}

/**
 * Copies the open company's database while the shop goes on selling. The copy takes its place only when it is whole and
 * the company is still the same.
 */
export async function createLocalBackup(type = 'manual', _cloud = true) {
  const company = tenantRequestContext()
  if (!state.databaseOpen || !existsSync(state.databasePath))
    throw new Error('Banco de dados ainda não está disponível.')
  const started = new Date()
  const filePath = backupPath(type, started)
  const sha256 = createHash('sha256')
  await replaceWhole(filePath, async partial => {
    await state.db.backup(partial, { progress: () => 128 })
    assertTenantRequestContext(company)
    if (!sqliteLooksValid(partial)) throw new Error('O conteúdo restaurado não é um banco SQLite válido.')
    await pipeline(createReadStream(partial), sha256)
    assertTenantRequestContext(company)
  })

  const createdAt = started.toISOString()
  const day = localDateKey(started)
  setSetting(accountSettingKey('last_backup_at'), createdAt)
  if (kindOf(type) === 'daily') setSetting(accountSettingKey('last_local_backup_day'), day)
  // TODO(backup): the day's copy for the cloud.
  pruneLocalBackups()
  return {
    fileName: basename(filePath),
    filePath,
    sizeBytes: statSync(filePath).size,
    sha256: sha256.digest('hex'),
    type,
    createdAt,
    day,
    cloud: null,
    replacedSameDay: kindOf(type) === 'daily',
  }
}

function pruneLocalBackups(): void {
  const folder = backupDirectory()
  const files = readdirSync(folder)
    .filter(name => name.endsWith('.db'))
    .map(name => ({ name, at: statSync(join(folder, name), { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
    .sort((one, other) => other.at - one.at)
  const seen = { daily: 0, pre_update: 0, [beforeCleanup]: 0 }
  for (const { name } of files) {
    const kind = kindOf(name.replace(/^quorvo-/, '').replace(/-\d+\.db$/, ''))
    seen[kind] += 1
    if (seen[kind] <= mostOfKind[kind]) continue
    try {
      rmSync(join(folder, name), { force: true })
    } catch {
      // Somebody has it open; next time.
    }
  }
}
