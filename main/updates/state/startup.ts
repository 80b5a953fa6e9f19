/*
 * Settles the update that an earlier run left behind. The marker on disk is read and compared with
 * the running version first; only if the target is still newer does its phase decide what happens.
 * The outcome is written back to the marker where the phase changes, and told through the shared
 * update state. Because a failure is stored as 'failed', the next start takes the way for failed
 * attempts, which makes the update ready again if its installer is still there.
 */
import { isWithin } from '../../../common/dates'
import { now } from '../../frame/clock'
import { programVersion } from '../../frame/program-version'
import { installerLooksValid, updateLog } from '../files'
import { compareVersions } from '../manifest/versions'
import type { PendingUpdateMarker, UpdateState } from '../records'
import { readPendingUpdate, removePendingUpdate, writePendingUpdate } from './marker'
import { setUpdateState } from './state'

/** What a start found: the marker as it now stands, or what became of it. */
export type SettledUpdate = PendingUpdateMarker & {
  /**
   * False only where a marker was cleaned away. A failed attempt comes back as its marker, without
   * this flag being set.
   */
  ok?: boolean
  pending?: boolean
  completed?: boolean
  cleaned?: boolean
  reason?: string
  ready?: boolean
  recovered?: boolean
  /**
   * The version is installed already, so no installer has to run.
   */
  switchOnly?: boolean
}

/** An attempt this young was broken off when Windows opened the old version again. */
const attemptMs = 10 * 60_000

/**
 * Looks at the file and not at the phase, since a marker can outlive its installer.
 */
export const isInstallerThere = ({ installerPath = '' }: PendingUpdateMarker): boolean =>
  installerLooksValid(installerPath)

/**
 * The relation is 'newer' unless the caller overrides it after the spread, as
 * finalizePendingUpdateState does with 'equal'.
 */
const versions = (target: string): Partial<UpdateState> => ({
  relation: 'newer',
  availableVersion: target,
  publishedVersion: target,
})

const tellReady = (target: string, message: string, more: Partial<UpdateState> = {}) =>
  setUpdateState({ status: 'ready', ...versions(target), progress: 100, error: '', message, ...more })

/** The full bar stands for an installer that need not be loaded again. */
export const tellFailed = (target: string, error: string, isLoaded: boolean, message: string) =>
  setUpdateState({
    ...versions(target),
    status: 'error',
    progress: isLoaded ? 100 : 0,
    restartRequired: isLoaded,
    error,
    message,
  })

/** Turns what the last run left into a state that a person can go on from. */
export function reconcilePendingUpdateOnStartup(): SettledUpdate {
  // An unreadable marker counts as none and leaves the state untouched.
  const marker = readPendingUpdate()
  if (!marker) return { ok: true, pending: false }
  const running = programVersion()
  const target = marker.targetVersion ?? ''
  const phase = marker.phase?.toLowerCase() ?? ''
  if (!target || !phase) {
    updateLog('Marcador de atualização incompleto removido durante a inicialização.')
    return cleaned('invalid_marker')
  }
  // Comes before the phases, because the running version is the better proof: with 7.2.0 running
  // and 7.2.0 as target, the update is done even if the marker still says 'installing'.
  if (compareVersions(running, target) >= 0)
    return finalizePendingUpdateState() ?? { ok: true, completed: true, targetVersion: target }

  switch (phase) {
    case 'validating':
    case 'installing':
    case 'awaiting_app_exit':
      // A young attempt is marked as failed at once. An older one goes to
      // finalizePendingUpdateState, which turns 'installing' into a failure and hands the other
      // two phases back as they are.
      return isYoung(marker) ? brokenOff(marker, target, running) : (finalizePendingUpdateState() ?? marker)
    case 'installed':
      return finalizePendingUpdateState() ?? marker
    case 'ready_to_switch':
      return readyToSwitch(marker, target)
    case 'staged':
      return staged(marker, target)
    case 'failed':
      return failedBefore(marker, target)
    default:
      updateLog(`Fase de atualização desconhecida (${phase}) removida para evitar bloqueio de inicialização.`)
      // A phase that nobody here knows would be met again at each start, so marker and installer
      // go and the update begins anew.
      return cleaned('unknown_phase')
  }
}

/**
 * Removes the marker together with its installer and takes the offered version out of the state,
 * so that the next check starts from nothing.
 */
function cleaned(reason: string): SettledUpdate {
  removePendingUpdate({ removeInstaller: true })
  setUpdateState({
    status: 'idle',
    relation: 'unknown',
    availableVersion: '',
    publishedVersion: '',
    progress: 0,
    error: '',
    message: 'Atualização pronta para uma nova verificação.',
  })
  return { ok: false, cleaned: true, reason }
}

/**
 * The start of the installation comes first, because updatedAt moves with each write of the
 * marker. With the limit of ten minutes, a start at 11:51 is young at 12:00 and one at 11:49 is
 * not.
 */
const isYoung = ({ installStartedAt, updatedAt }: PendingUpdateMarker): boolean =>
  isWithin(Date.parse(installStartedAt || updatedAt || ''), attemptMs)

/**
 * The default is replaced as a whole, not merged: a caller that passes its own fields has to bring
 * failedAt itself if it wants it.
 */
const fail = (lastError: string, more: PendingUpdateMarker = { failedAt: now() }): PendingUpdateMarker =>
  writePendingUpdate({ phase: 'failed', lastError, ...more })

function brokenOff(marker: PendingUpdateMarker, target: string, running: string): SettledUpdate {
  const error = `O Windows reabriu a versão ${running} antes de confirmar a instalação ${target}.`
  // Storing the failure keeps the next start from treating this as a running installation again. A
  // marker without a count goes from 0 to 1.
  const failed = fail(error, { failedAt: now(), installationAttempts: (marker.installationAttempts ?? 0) + 1 })
  tellFailed(
    target,
    error,
    isInstallerThere(marker),
    'A atualização não foi confirmada, então o PDV permaneceu aberto. Tente novamente somente pelo botão de atualização.',
  )
  updateLog(`Ciclo de reabertura bloqueado durante a instalação de ${target}; o PDV continuará aberto.`)
  return failed
}

export const tellInstalled = (target: string) =>
  tellReady(
    target,
    `A versão ${target} já está instalada. Clique em “Atualizar e reabrir” para apenas trocar de versão, sem novo download.`,
    { restartRequired: true },
  )

function readyToSwitch(marker: PendingUpdateMarker, target: string): SettledUpdate {
  // What matters here is the installed program, not the installer. If the program is gone, the
  // installer may still be there, and then the bar stays full.
  if (installerLooksValid(marker.installedExe ?? '')) {
    tellInstalled(target)
    return { ...marker, ok: true, ready: true, switchOnly: true }
  }
  const error = 'A pasta da nova versão preparada não foi encontrada.'
  const message = `A troca para ${target} não foi concluída. O PDV continuará aberto e poderá preparar o pacote novamente.`
  tellFailed(target, error, isInstallerThere(marker), message)
  return fail(error)
}

function staged(marker: PendingUpdateMarker, target: string): SettledUpdate {
  if (isInstallerThere(marker)) {
    // The marker is left as it is, so a phase written as 'STAGED' keeps its spelling.
    tellReady(target, `Versão ${target} já baixada e pronta. Confirme a atualização na tela do PIN.`)
    return { ...marker, ok: true, ready: true }
  }
  const error = 'O pacote preparado não foi encontrado ou ficou incompleto.'
  const message = `A versão ${target} precisa ser baixada novamente. O PDV continuará abrindo normalmente.`
  // The file is missing, so the bar goes back to 0 and no restart is offered.
  tellFailed(target, error, false, message)
  return fail(error)
}

function failedBefore(marker: PendingUpdateMarker, target: string): SettledUpdate {
  // Without a file there is nothing to go on from. The marker stays failed and its earlier error
  // is shown again.
  if (!isInstallerThere(marker)) {
    const message = `A atualização ${target} está disponível. Use o botão da tela do PIN para tentar novamente.`
    tellFailed(target, marker.lastError || 'A tentativa anterior não foi concluída.', false, message)
    return marker
  }
  // With the file still good, the phase goes back to 'staged' and the old error is cleared, so one
  // press can launch it without a download.
  const recovered = writePendingUpdate({ phase: 'staged', recoveredAt: now(), lastError: '' })
  tellWaiting(target, 'o PDV fará o restante automaticamente.')
  return { ...recovered, ok: true, ready: true, recovered: true }
}

export const tellWaiting = (target: string, rest: string) =>
  tellReady(target, `Tudo pronto para atualizar para ${target}. Clique em “Atualizar e reabrir”; ${rest}`, {
    restartRequired: true,
  })

/** Says what became of the installation that the last run began. Null when there was none. */
export function finalizePendingUpdateState(): SettledUpdate | null {
  // Read from disk again, even when reconcilePendingUpdateOnStartup has just done so; its callers
  // there have a fallback for the null.
  const marker = readPendingUpdate()
  if (!marker) return null
  const running = programVersion()
  const { targetVersion: target = '', phase, previousVersion } = marker
  if (target && compareVersions(running, target) >= 0) {
    updateLog(`Atualização concluída com sucesso: ${previousVersion || '?'} -> ${running}.`)
    // The installer has served its purpose and goes with the marker. The names needed for the
    // message were taken out before.
    removePendingUpdate({ removeInstaller: true })
    setUpdateState({
      ...versions(target),
      status: 'current',
      relation: 'equal',
      progress: 100,
      checkedAt: now(),
      error: '',
      message: `Atualização concluída. O QuorvoOnline está na versão ${running}.`,
    })
    return { ok: true, completed: true, targetVersion: target }
  }
  // The old version is still running, so the installation did not take hold. The age of the
  // attempt plays no part here.
  if (phase === 'installing') return notInstalled(marker, target, running)
  if (phase === 'staged' && isInstallerThere(marker))
    setUpdateState({
      ...versions(target),
      status: 'ready',
      progress: 100,
      message: `Versão ${target} pronta. O PDV fechará por alguns segundos, instalará e abrirá novamente sozinho.`,
    })
  // For the remaining phases nothing is told or written.
  return marker
}

function notInstalled(marker: PendingUpdateMarker, target: string, running: string): SettledUpdate {
  // Decided once, so that the error, the message and the bar agree on whether the file is there.
  const isLoaded = isInstallerThere(marker)
  const error = isLoaded
    ? `O instalador terminou, mas o Windows ainda abriu a versão ${running}.`
    : 'O pacote preparado não foi encontrado após a tentativa de instalação.'
  const message = isLoaded
    ? `O pacote ${target} continua baixado e seguro. Clique em “Tentar novamente”; ele não será baixado novamente.`
    : `Não foi possível localizar o pacote ${target}. O PDV abriu normalmente na versão ${running}.`
  // Raises the count of attempts, from none to 1 or from 1 to 2, and notes the time of this look
  // in place of failedAt.
  const failed = fail(error, {
    checkedAfterInstallAt: now(),
    installationAttempts: (marker.installationAttempts ?? 0) + 1,
  })
  tellFailed(target, error, isLoaded, message)
  return failed
}
