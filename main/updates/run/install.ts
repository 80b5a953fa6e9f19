/*
 * Carries out an administrator's order to install. The token is traded for a grant, a running
 * check is waited for, and then the marker on disk decides: a version installed beside this one is
 * switched to, an interrupted installation is settled, and otherwise an installer is made ready
 * and launched. Progress goes into the shared update state, from which the answers are built. A
 * failure after the token was taken is logged, told and thrown again in one place.
 */
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { programVersion } from '../../frame/program-version'
import { updateAuthorization } from '../authorization'
import { updateLog } from '../files'
import { launchPreparedVersion, launchStagedUpdate, updateInstallInFlight } from '../launch/launch'
import { compareVersions } from '../manifest/versions'
import type { ToldUpdateState, UpdateAuthorizationGrant } from '../records'
import { readPendingUpdate, writePendingUpdate } from '../state/marker'
import { finalizePendingUpdateState, isInstallerThere, reconcilePendingUpdateOnStartup } from '../state/startup'
import { setUpdateState, updateState } from '../state/state'
import { checkAndInstallUpdate, updateCheckInProgress, waitForUpdateCheckIdle } from './check'
import { isReadyToSwitch } from './staged'

export type InstallAnswer = ToldUpdateState & { installing: boolean; switching?: true; recovered?: true }

/** An administrator has said so. Until the helper program has taken over, the till stays open. */
export async function installUpdate({ authorizationToken }: { authorizationToken: string }): Promise<InstallAnswer> {
  // Outside the try, so an error thrown over the token leaves the update state as it was.
  const grant = updateAuthorization.consume(authorizationToken)
  try {
    // Without the await a rejection would pass by the catch below.
    return await install(grant)
  } catch (error) {
    const text = messageOf(forOperator('app:update:install', error)) || 'Falha desconhecida ao iniciar a atualização.'
    updateLog(`Falha antes de fechar o PDV para atualizar: ${text}`)
    const message = 'A atualização não iniciou; o PDV permanece aberto. Veja o motivo abaixo e tente novamente.'
    setUpdateState({ status: 'error', error: text, message })
    throw new Error(text)
  }
}

async function install(grant: UpdateAuthorizationGrant): Promise<InstallAnswer> {
  const message = 'Comando recebido. Preparando a atualização sem interromper o caixa...'
  const told = setUpdateState({ message, error: '', installRequestedAt: now() })
  // A second press during a launch starts nothing. The status 'installing' goes into this answer,
  // not into the shared state.
  if (updateInstallInFlight()) return { ...told, status: 'installing', installing: true }
  // A running check may still write the marker, so it has to end before the marker is read.
  if (updateCheckInProgress()) await endOfCheck()

  const found = readPendingUpdate()
  const phase = found?.phase?.toLowerCase()
  if (found && isReadyToSwitch(found)) {
    const installing = await launchPreparedVersion(found, grant)
    return { ...updateState(), installing, switching: true }
  }
  // No launch is in flight here, so this phase was left by an earlier attempt. It is settled and
  // nothing is launched; the person has to press again.
  if (phase === 'installing') {
    reconcilePendingUpdateOnStartup()
    return { ...updateState(), installing: false, recovered: true }
  }
  const isWaiting = phase === 'staged' || phase === 'failed'
  // A staged or failed update whose installer is still there skips the check, and so needs no
  // download.
  if (!found || !isWaiting || !isInstallerThere(found))
    await checkAndInstallUpdate({ interactive: true, reason: 'manual-install-prepare' })

  let marker = readPendingUpdate()
  // The check leaves its failure in the update state, so the reason is fetched from there.
  if (!marker || !isInstallerThere(marker)) {
    const { status, error } = updateState()
    const stillLoading = 'A atualização ainda não terminou de baixar. Aguarde a confirmação e tente novamente.'
    throw new Error((status === 'error' && error) || stillLoading)
  }
  if (compareVersions(programVersion(), marker.targetVersion || '0.0.0') >= 0) {
    finalizePendingUpdateState()
    return { ...updateState(), installing: false }
  }
  // A failed attempt with a good file becomes 'staged' again before the launch.
  if (marker.phase?.toLowerCase() !== 'staged')
    marker = writePendingUpdate({ phase: 'staged', lastError: '', recoveredAt: now() })
  const installing = await launchStagedUpdate(marker, grant)
  return { ...updateState(), installing }
}

async function endOfCheck(): Promise<void> {
  setUpdateState({
    message: 'Comando recebido. Finalizando a consulta em andamento para continuar automaticamente...',
  })
  // Throwing here ends in the catch of installUpdate, so the counter reads this text as the error.
  if (!(await waitForUpdateCheckIdle()))
    throw new Error(
      'A consulta da atualização demorou mais que o esperado. O PDV continua aberto; clique novamente em alguns segundos.',
    )
  setUpdateState({ message: 'Consulta concluída. Continuando o download e a instalação...' })
}
