import { existsSync } from 'node:fs'
import { lstat, readdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join, resolve, sep } from 'node:path'
import { isWithin } from '../../common/dates'
import { storedRecord } from '../../common/json'
import { byOperator } from '../access/guards'
import { currentOperatorMaintainsComputer } from '../access/rights'
import type { Db } from '../database/connection'
import { audit } from '../frame/audit'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog, oversizedTail } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import { developmentPage, page } from '../frame/trusted-page'
import { inTurns } from '../frame/turns'

const day = 86_400_000
const week = 7 * day

type Removed = { removedFiles: number; freedBytes: number }
type Result = Removed & { startedAt: string; completedAt: string; warning: string }

export type CacheMaintenanceStatus = {
  enabled: boolean
  lastRunAt: string
  nextRunAt: string
  lastFreedBytes: number
  lastRemovedFiles: number
  lastWarning: string
  running: boolean
}

function cacheMaintenanceStatus(extra: Partial<CacheMaintenanceStatus> = {}): CacheMaintenanceStatus {
  const lastRunAt = getSetting('cache_cleanup_last_at')
  const last = Date.parse(lastRunAt)
  const { freedBytes, removedFiles, warning } = storedRecord<Result>(getSetting('cache_cleanup_last_result'))
  return {
    enabled: getSetting('cache_cleanup_weekly_enabled') !== '0',
    lastRunAt,
    nextRunAt: new Date(Number.isNaN(last) ? Date.now() : last + week).toISOString(),
    lastFreedBytes: Number(freedBytes) || 0,
    lastRemovedFiles: Number(removedFiles) || 0,
    lastWarning: String(warning ?? ''),
    running: false,
    ...extra,
  }
}

/** Looks at what the tables hold now, so that searches take the shortest way; one index at a time, for the tills' sake. */
function* planSearches(db: Db): Generator<void, void> {
  db.pragma('analysis_limit = 400')
  // With its lowest bit the database only names the tables that it would look at.
  const steps = db.pragma('optimize(0xffff)') as { optimize: string }[]
  const changed = steps.flatMap(({ optimize }) => /"([^"]+)"$/.exec(optimize)?.[1] ?? [])
  const indexes = db
    .prepare<[string], string>(
      "SELECT name FROM sqlite_schema WHERE type = 'index' AND tbl_name IN (SELECT value FROM json_each(?))",
    )
    .pluck()
    .all(JSON.stringify(changed))
  for (const name of indexes) {
    yield
    db.exec(`ANALYZE "${name.replaceAll('"', '""')}"`)
  }
}

/**
 * Clears what the program leaves behind on the computer, once a week. Sales, photos, certificates, receipts and backups
 * are never touched, and everything waits for the disk without holding up a sale.
 */
export async function runCacheMaintenance({ force = false } = {}): Promise<CacheMaintenanceStatus> {
  const lastRun = Date.parse(getSetting('cache_cleanup_last_at'))
  const due = getSetting('cache_cleanup_weekly_enabled') !== '0' && !isWithin(lastRun, week)
  if (!force && !due) return cacheMaintenanceStatus()

  const startedAt = new Date().toISOString()
  const company = tenantRequestContext()
  const before = await browserCacheSize()
  let warning = ''
  try {
    await state.desktop.clearCaches()
  } catch (error) {
    warning = `Parte do cache do navegador interno não pôde ser removida: ${messageOf(error)}`
  }
  const removed = [await removeStalePdvTempFiles(), await trimLogs(), await removeOldCompilationArtifacts()]
  const browserFreed = Math.max(0, before - (await browserCacheSize()))
  // The settings of another company know nothing of this run; it comes round again there.
  if (!state.databaseOpen || tenantContextChanged(company)) return cacheMaintenanceStatus()

  try {
    await inTurns(planSearches(state.db))
  } catch {
    // The database only plans its searches a little less well.
  }
  if (!state.databaseOpen || tenantContextChanged(company)) return cacheMaintenanceStatus()
  const result: Result = {
    startedAt,
    completedAt: new Date().toISOString(),
    freedBytes: browserFreed + removed.reduce((sum, step) => sum + step.freedBytes, 0),
    removedFiles: removed.reduce((sum, step) => sum + step.removedFiles, 0),
    warning,
  }
  setSetting('cache_cleanup_last_at', result.completedAt)
  setSetting('cache_cleanup_last_result', JSON.stringify(result))
  audit(state.currentOperator?.id, 'system.cache_cleanup', result)
  appendRuntimeLog(
    `Limpeza de cache: ${result.freedBytes} bytes, ${result.removedFiles} temporários.${warning && ` ${warning}`}`,
  )
  return announce()
}

function announce(): CacheMaintenanceStatus {
  const status = cacheMaintenanceStatus()
  push('maintenance:cache-status-changed', status)
  return status
}

async function browserCacheSize(): Promise<number> {
  const profiles = new Set([state.desktop.folder('userData'), state.desktop.folder('sessionData')])
  let size = 0
  for (const profile of profiles)
    for (const name of ['Cache', 'Code Cache', 'GPUCache']) size += await safeDirectorySize(join(profile, name))
  return size
}

/** The bytes of the files below a path, without following links. A huge tree gives a lower bound instead of a long wait. */
async function safeDirectorySize(path: string, maxEntries = 30_000): Promise<number> {
  const waiting = [path]
  let size = 0
  for (let visited = 0; waiting.length && visited < maxEntries; visited++) {
    const next = waiting.pop()!
    try {
      const entry = await lstat(next)
      if (entry.isFile()) size += entry.size
      else if (entry.isDirectory()) for (const name of await readdir(next)) waiting.push(join(next, name))
    } catch {
      // Gone or closed to us.
    }
  }
  return size
}

const ownTempNames = /^(quorvoonline|quorvo-|drawer-|pdv-print-|pdv-update-)/i

/** Print jobs, drawer commands and downloads that nobody came back for. */
async function removeStalePdvTempFiles({ olderThanMs = week } = {}): Promise<Removed> {
  const folder = state.desktop.folder('temp')
  const names = await readdir(folder).catch(() => [])
  const removed = { removedFiles: 0, freedBytes: 0 }
  for (const name of names.filter(name => ownTempNames.test(name)))
    await removeOld(join(folder, name), olderThanMs, 10_000, removed).catch(() => {})
  return removed
}

async function removeOld(path: string, olderThanMs: number, maxEntries: number, removed: Removed): Promise<void> {
  const { mtimeMs } = await lstat(path)
  if (Date.now() - mtimeMs < olderThanMs) return
  const size = await safeDirectorySize(path, maxEntries)
  await rm(path, { recursive: true })
  removed.removedFiles += 1
  removed.freedBytes += size
}

async function trimLogs(): Promise<Removed> {
  const removed = { removedFiles: 0, freedBytes: 0 }
  for (const name of ['runtime-recovery.log', 'auto-update.log', 'auto-update-helper.log']) {
    const path = join(state.desktop.folder('userData'), name)
    try {
      const tail = oversizedTail(path)
      if (!tail) continue
      const { size } = await lstat(path)
      await writeFile(path, tail)
      removed.removedFiles += 1
      removed.freedBytes += size - tail.length
    } catch {
      // In use; next week.
    }
  }
  return removed
}

/**
 * Left-over builds of a computer on which the program is developed: inside its own folder alone, and never the build
 * that is running. An installed program has none.
 */
export async function removeOldCompilationArtifacts(): Promise<Removed> {
  const removed = { removedFiles: 0, freedBytes: 0 }
  const home = resolve(dirname(page.entryFile), '..', '..')
  if (state.desktop.packaged || developmentPage() || !existsSync(join(home, 'package.json'))) return removed
  const running = [page.entryFile, process.argv[1] ?? ''].filter(Boolean).map(file => resolve(file))
  for (const [name, age] of [
    ['dist', day],
    ['out', day],
    ['release-autoupdate', day],
    [join('node_modules', '.vite'), 0],
  ] as const) {
    const path = join(home, name)
    if (running.some(file => file.startsWith(path + sep))) continue
    try {
      await removeOld(path, age, 25_000, removed)
    } catch (error) {
      if ((error as { code?: string }).code !== 'ENOENT')
        appendRuntimeLog(`Limpeza de compilação ignorada: ${path} • ${messageOf(error)}`)
    }
  }
  return removed
}

function requireMaintenanceRight(message: string): void {
  if (!currentOperatorMaintainsComputer()) throw new Error(message)
}

export const maintenanceChannels = byOperator({
  'maintenance:cache-status': () => cacheMaintenanceStatus(),
  'maintenance:cache-enabled': (payload?: { enabled?: boolean }) => {
    requireMaintenanceRight('Sem permissão para alterar a manutenção do computador.')
    setSetting('cache_cleanup_weekly_enabled', payload?.enabled === false ? '0' : '1')
    return announce()
  },
  'maintenance:cache-clean': () => {
    requireMaintenanceRight('Sem permissão para executar a limpeza do computador.')
    return runCacheMaintenance({ force: true })
  },
})
