import { existsSync, readdirSync, rmSync, statSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { messageOf } from '../frame/failure'
import { programVersion } from '../frame/program-version'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { legacyWindowsPdvInstallRoots } from '../program/start/install-repair'
import { cacheFile } from './download/installer-files'
import { autoUpdateDirectory } from './files'
import { updateInstallRoot } from './launch/install-root'
import { updateInstallInFlight } from './launch/launch'
import { compareVersions, isVersion } from './manifest/versions'
import { updateCheckInProgress } from './run/check'
import { readPendingUpdate } from './state/marker'

type Removed = { path: string; bytes: number }

/** Windows takes no account of capitals in a path. */
const same = (one: string, other: string): boolean => resolve(one).toLowerCase() === resolve(other).toLowerCase()

/** Removes what former updates left beside the running program, but for the version that is on its way. */
export async function cleanupOldInstalledPdvVersions(reason = 'startup') {
  if (process.platform !== 'win32') return { ok: true, skipped: true, reason: 'not_windows' }
  const removed: Removed[] = []
  const warnings: string[] = []
  const tryOn = async (what: string, step: () => unknown) => {
    try {
      await step()
    } catch (error) {
      warnings.push(`${what}: ${messageOf(error)}`)
    }
  }
  const removeFolder = (path: string, retries: { maxRetries: number; retryDelay: number }) =>
    tryOn(path, async () => {
      await rm(path, { recursive: true, force: true, ...retries })
      removed.push({ path, bytes: 0 })
    })

  for (const root of installRoots())
    await tryOn(root, async () => {
      for (const folder of oldVersionsIn(root)) await removeFolder(folder, { maxRetries: 3, retryDelay: 250 })
    })
  for (const root of legacyWindowsPdvInstallRoots()) {
    if (!isLegacyRoot(root)) warnings.push(`${root}: raiz legada recusada pela validacao de seguranca`)
    else if (existsSync(root) && !holdsRunningProgram(root))
      await removeFolder(root, { maxRetries: 8, retryDelay: 400 })
  }
  await tryOn('auto-update', () => removeOldInstallers(removed))

  const freedBytes = removed.reduce((sum, { bytes }) => sum + bytes, 0)
  const told = warnings.length ? `, avisos=${warnings.join(' | ')}` : ''
  appendRuntimeLog(
    `Limpeza de versões antigas (${reason}): removidos=${removed.length}, liberado=${freedBytes} bytes${told}`,
  )
  return { ok: !warnings.length, removed, removedCount: removed.length, freedBytes, warnings }
}

const runningFolder = () => dirname(state.desktop.folder('executable'))

function installRoots(): string[] {
  const local = process.env.LOCALAPPDATA || join(homedir(), 'AppData', 'Local')
  const roots = [
    updateInstallRoot(),
    join(local, 'Programs', 'QuorvoOnline'),
    join(local, 'QuorvoOnline'),
    ...legacyWindowsPdvInstallRoots(),
  ].map(root => resolve(root))
  return roots.filter((root, at) => roots.findIndex(other => same(root, other)) === at && existsSync(root))
}

function oldVersionsIn(root: string): string[] {
  const pending = readPendingUpdate()?.targetVersion
  return readdirSync(root, { withFileTypes: true }).flatMap(entry => {
    const version = /^app-(.+)$/i.exec(entry.name)?.[1] ?? ''
    const path = join(root, entry.name)
    const isOld = isVersion(version) && version !== pending && compareVersions(version, programVersion()) < 0
    return entry.isDirectory() && isOld && !same(path, runningFolder()) ? [path] : []
  })
}

/** Looked at once more directly before a whole folder goes: a user's name may lead out of the folder of all users. */
function isLegacyRoot(root: string): boolean {
  const { ProgramData = '', USERNAME = '' } = process.env
  const user = dirname(root)
  return (
    basename(root).toLowerCase() === 'quorvoonline' &&
    basename(user).toLowerCase() === USERNAME.trim().toLowerCase() &&
    same(dirname(user), ProgramData.trim())
  )
}

const holdsRunningProgram = (root: string): boolean =>
  (resolve(runningFolder()) + sep).toLowerCase().startsWith((resolve(root) + sep).toLowerCase())

function removeOldInstallers(removed: Removed[]): void {
  const folder = autoUpdateDirectory()
  const needed = readPendingUpdate()?.installerPath
  for (const name of readdirSync(folder)) {
    // A download or a launch may need what lies here.
    if (updateCheckInProgress() || updateInstallInFlight()) return
    const version = /^QuorvoOnline-Setup-(\d+\.\d+\.\d+)-.*\.exe$/i.exec(name)?.[1]
    const path = join(folder, name)
    if (!version || compareVersions(version, programVersion()) > 0) continue
    if ((needed && same(path, needed)) || !cacheFile(folder, path)) continue
    const bytes = statSync(path).size
    rmSync(path)
    removed.push({ path, bytes })
  }
}
