import { setTimeout as pause } from 'node:timers/promises'
import { createLocalBackup } from '../../backup/local-backup'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { programVersion } from '../../frame/program-version'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { prepareUpdateInstaller } from '../download/prepare'
import { refusedInstaller } from '../download/refused'
import { updateLog } from '../files'
import { updateInstallRoot } from '../launch/install-root'
import { updateInstallInFlight } from '../launch/launch'
import { fetchUpdateManifest } from '../manifest/discover'
import { compareVersions } from '../manifest/versions'
import type { UpdateManifest, UpdateState } from '../records'
import { updatesRunHere } from '../state/installed'
import { readPendingUpdate, removePendingUpdate, writePendingUpdate } from '../state/marker'
import { isInstallerThere, tellFailed, tellInstalled, tellWaiting } from '../state/startup'
import { setUpdateState, updateState } from '../state/state'
import { isReadyToSwitch, reusableStagedUpdate } from './staged'

export type UpdateRun = {
  /** What set it off. */
  reason: string
  /** Somebody asked for it and waits. */
  interactive?: boolean
  /** Says that there is a newer version, and loads nothing. */
  promptOnly?: boolean
}

let checking = false
export const updateCheckInProgress = (): boolean => checking

/** Where nothing was on its way, the notice doesn't wait for the download. */
export function tellUpdateAtStart(): unknown {
  if (updateState().status !== 'idle') return
  return checkAndInstallUpdate({ reason: 'startup-fallback', promptOnly: true })
}

/** Looks for a newer version, loads it and keeps it ready. Installing closes the till, so only a person begins that. */
export async function checkAndInstallUpdate(run: UpdateRun): Promise<false> {
  const { reason, interactive = false } = run
  if (!updatesRunHere()) {
    const message = 'Verificação disponível somente no aplicativo instalado.'
    setUpdateState({ status: 'development', message, checkedAt: now(), reason })
    return false
  }
  // What is being loaded or installed is neither looked for again nor written over.
  if (checking || updateInstallInFlight()) return false
  if (!interactive && isSwitchedOff()) return false

  checking = true
  try {
    if (!interactive && waitsForPerson() && !(await isSuperseded())) return false
    const message = 'Consultando a versão publicada no Cloud...'
    // A notice that somebody may be reading doesn't go and come back every half hour.
    const isQuiet = !interactive && updateState().relation === 'newer'
    setUpdateState({ reason, ...(!isQuiet && { status: 'checking', progress: 0, message, error: '' }) })
    const manifest = await fetchUpdateManifest()
    if (tellPublished(manifest) && !run.promptOnly) await stage(manifest, interactive)
  } catch (error) {
    tellFailure(error, run)
  } finally {
    checking = false
  }
  return false
}

const isSwitchedOff = () => state.databaseOpen && getSetting('auto_update_enabled') !== '1'

/** After a failed installation a person decides about the next one. Without its installer it is loaded anew. */
function waitsForPerson(): boolean {
  const marker = readPendingUpdate()
  const target = marker?.targetVersion || '0.0.0'
  if (marker?.phase !== 'failed' || compareVersions(target, programVersion()) <= 0) return false
  if (isInstallerThere(marker)) {
    const message = 'O instalador permanece validado. Clique em “Tentar novamente” para instalar, sem baixar outra vez.'
    tellFailed(target, marker.lastError || 'A tentativa anterior não foi concluída.', true, message)
    return true
  }
  updateLog(`Pacote com falha removido para baixar novamente a versão ${target}.`)
  removePendingUpdate({ removeInstaller: true })
  return false
}

/** What could not be installed is mended by the next release: nobody has to look for that one by hand. */
async function isSuperseded(): Promise<boolean> {
  const published = await fetchUpdateManifest().catch(() => null)
  const failed = readPendingUpdate()?.targetVersion ?? ''
  return !!published?.enabled && compareVersions(published.version, failed) > 0
}

/** Says how the published version stands to this one. True when it is newer and may be loaded. */
function tellPublished(manifest: UpdateManifest): boolean {
  const { version, enabled } = manifest
  const published = standingOf(manifest)
  const isNewer = published.relation === 'newer'
  setUpdateState({
    ...published,
    availableVersion: version,
    publishedVersion: version,
    source: manifest.source,
    checkedAt: now(),
    progress: published.status === 'ready' ? 100 : 0,
    error: '',
    mandatory: isNewer && manifest.mandatory,
    notes: manifest.notes,
    publicUrl: manifest.publicUrl,
    installerAvailable: enabled && manifest.installerUrl !== '',
    bytesReceived: 0,
    bytesTotal: manifest.fileSize,
  })
  return isNewer && enabled
}

function standingOf({ version, enabled }: UpdateManifest): Pick<UpdateState, 'status' | 'relation' | 'message'> {
  const running = programVersion()
  const order = compareVersions(version, running)
  if (order === 0)
    return { status: 'current', relation: 'equal', message: `Aplicativo atualizado na versão ${running}.` }
  if (order < 0)
    return {
      status: 'published_older',
      relation: 'older',
      message: `O Cloud publicou ${version}, anterior à instalada (${running}). O downgrade automático foi bloqueado.`,
    }
  if (!enabled)
    return {
      status: 'published_unavailable',
      relation: 'newer',
      message: `A versão ${version} foi publicada, mas o instalador automático ainda não está liberado. O PDV abrirá normalmente.`,
    }
  const { status, availableVersion, message } = updateState()
  // What lies ready stays so while it is looked at once more.
  if (status === 'ready' && availableVersion === version) return { status, relation: 'newer', message }
  return {
    status: 'available',
    relation: 'newer',
    message: `Nova versão ${version} encontrada. Você usa ${running}.`,
  }
}

const completesAlone = 'o PDV concluirá tudo automaticamente.'

async function stage(manifest: UpdateManifest, interactive: boolean): Promise<void> {
  const { version, source, releaseId } = manifest
  if (isReadyToSwitch(readPendingUpdate(), version)) {
    tellInstalled(version)
    return
  }
  if (!(await reusableStagedUpdate(manifest))) {
    const previousVersion = programVersion()
    // What was published wrongly is as wrong half an hour later, and it is large: only a person has it loaded again.
    const refusal = interactive ? '' : refusedInstaller(manifest)
    if (refusal) throw new Error(refusal)
    const installer = await prepareUpdateInstaller(manifest)
    const proof = `EXE e SHA-256 confirmados pelo Cloud ${installer.sha256}${installer.reused ? ' (reutilizado)' : ''}`
    updateLog(`Atualização ${previousVersion} -> ${version}: ${installer.target} | ${proof}`)

    const message = 'Criando backup preventivo antes da atualização...'
    setUpdateState({ status: 'backup', progress: 100, message })
    const backup = await createLocalBackup('pre_update', false)
    updateLog(`Backup preventivo antes da atualização: ${backup.filePath}`)
    writePendingUpdate({
      phase: 'staged',
      targetVersion: version,
      installerPath: installer.target,
      installerSha256: installer.sha256,
      installerSize: installer.size,
      installRoot: updateInstallRoot(),
      source,
      releaseId,
      previousVersion,
      preparedAt: now(),
    })
  }
  tellWaiting(version, completesAlone)
}

/** What lies ready needs no network. */
function tellStillReady(): boolean {
  const marker = readPendingUpdate()
  const version = updateState().availableVersion
  if (isReadyToSwitch(marker, version)) tellInstalled(version)
  else if (marker?.phase === 'staged' && marker.targetVersion === version && isInstallerThere(marker))
    tellWaiting(version, completesAlone)
  else return false
  return true
}

function tellFailure(error: unknown, { reason, interactive }: UpdateRun): void {
  const aborted = error instanceof Error && ['AbortError', 'TimeoutError'].includes(error.name)
  const text = aborted
    ? 'A verificação ou o download demorou demais. Confira a internet e tente novamente.'
    : messageOf(forOperator('Atualização', error))
  updateLog(`Falha (${reason}): ${text}`)
  if (!interactive && tellStillReady()) return
  const message = 'Não foi possível atualizar agora. O PDV continuará funcionando.'
  setUpdateState({ status: 'error', progress: 0, message, checkedAt: now(), error: text })
  if (!interactive || !state.mainWindow || state.mainWindow.destroyed()) return
  state.desktop
    .ask({
      type: 'warning',
      title: 'Atualização do QuorvoOnline',
      message: 'Não foi possível concluir a atualização.',
      detail: text,
      buttons: ['OK'],
    })
    .catch(() => {})
}

/** False when a run still goes on at the limit. */
export async function waitForUpdateCheckIdle(limitMs = 30_000): Promise<boolean> {
  for (const end = performance.now() + limitMs; checking; await pause(120)) if (performance.now() >= end) return false
  return true
}
