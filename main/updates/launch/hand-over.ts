import { randomUUID } from 'node:crypto'
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Child } from '../../../desktop/types'
import { createLocalBackup } from '../../backup/local-backup'
import { anyOpenCashSession } from '../../cash/sessions'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import { assertUpdateLaunchAllowed } from '../authorization'
import { autoUpdateDirectory, updateLog } from '../files'
import type { HelperPayload } from '../helper/payload'
import { processExists } from '../helper/processes'
import type { PendingUpdateMarker, UpdateAuthorizationGrant } from '../records'
import { pendingUpdatePath, readPendingUpdate, writePendingUpdate } from '../state/marker'
import { setUpdateState } from '../state/state'
import { type HelperReceipt, waitForAcknowledgement } from './acknowledgement'
import { createUpdateInstallCloseHelper, helperProgram, spawnWindowsUpdateHelper, versionTag } from './helper-files'
import { updateInstallRoot } from './install-root'

/** An open drawer stays open: the new version finds it as it was. */
export async function backUpBefore(what: 'instalação' | 'reabertura'): Promise<void> {
  const drawer = anyOpenCashSession()
  const { fileName } = await createLocalBackup('pre_update', false)
  updateLog(`Backup pré-${what} confirmado (${fileName}); caixa aberto preservado=${drawer !== null}.`)
}

type HandOver = {
  marker: PendingUpdateMarker
  grant: UpdateAuthorizationGrant
  /** What only this kind of launch tells the helper. */
  told: Pick<HelperPayload, 'exeName'> & Partial<HelperPayload>
  noted(scripts: { helperPath: string; launcherPath: string }): PendingUpdateMarker
}

/** Starts the helper and waits until it has taken over this very attempt. Until then the program stays open. */
export async function handOver({ marker, grant, told, noted }: HandOver) {
  const targetVersion = marker.targetVersion ?? ''
  // A download, a hash and a backup lie behind the PIN.
  assertUpdateLaunchAllowed(targetVersion, grant)
  const scripts = createUpdateInstallCloseHelper(marker)
  const kind = told.switchOnly ? 'switch' : 'install'
  const attempt = { attemptId: randomUUID(), parentPid: process.pid, targetVersion }
  const file = (name: string) =>
    join(autoUpdateDirectory(), `${kind}-${name.replace('*', `${versionTag(targetVersion)}-${process.pid}`)}.json`)
  const ackPath = file(`ack-*-${Date.now()}`)
  const payload: Partial<HelperPayload> = {
    ...attempt,
    ...told,
    installRoot: marker.installRoot || updateInstallRoot(),
    fallbackExe: state.desktop.folder('executable'),
    markerPath: pendingUpdatePath(),
    logFile: join(state.desktop.folder('userData'), 'auto-update-helper.log'),
    ackPath,
    helperProgram: helperProgram(),
  }
  const nobodyYet = { helperPid: 0, helperParentPid: 0, helperStartedAt: '' }
  writePendingUpdate({ ...noted(scripts), ...nobodyYet, attemptId: attempt.attemptId, lastError: '' })

  let child: Child | undefined
  try {
    const payloadPath = file(`payload-*-${attempt.attemptId}`)
    writeWhole(payloadPath, JSON.stringify(payload, null, 2))
    child = spawnWindowsUpdateHelper(scripts.launcherPath, scripts.helperPath, payloadPath)
    const receipt = await waitForWindowsUpdateHelperAcknowledgement(child, ackPath, attempt)
    return { receipt, scripts }
  } catch (error) {
    child?.stop()
    const failedAt = told.switchOnly ? {} : { failedAt: now() }
    writePendingUpdate({ phase: 'failed', ...failedAt, automaticRetryBlocked: true, lastError: messageOf(error) })
    throw error
  } finally {
    // Whoever guards this computer may be reading it; that stops no update.
    quietly('Recibo da atualização', () => rmSync(ackPath, { force: true }))
  }
}

const waitForWindowsUpdateHelperAcknowledgement = (
  child: Child,
  ackPath: string,
  attempt: { attemptId: string; parentPid: number; targetVersion: string },
): Promise<HelperReceipt> =>
  waitForAcknowledgement({
    ...attempt,
    child,
    readReceipt: () => JSON.parse(readFileSync(ackPath, 'utf8')),
    readMarker: readPendingUpdate,
    isAlive: processExists,
    onValidation: () =>
      setUpdateState({
        status: 'installing',
        error: '',
        message: 'Conferindo a integridade do instalador no Windows. O PDV continua aberto até a confirmação.',
      }),
  })

/** The page hears why first. */
export function closeForUpdate(version: string, message: string): void {
  setUpdateState({ status: 'switching', progress: 100, availableVersion: version, error: '', message })
  state.allowWindowClose = true
  setTimeout(() => state.desktop.quit(), 250)
}
