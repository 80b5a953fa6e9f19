import { isWithin } from '../../../common/dates'
import { firstPresent, isTruthySetting, statedEnvironment } from '../../../common/fiscal/mode'
import { isRecord, recordOf } from '../../../common/json'
import { oneAfterAnother } from '../../../common/one-after-another'
import { saveDeviceRoleState } from '../../computer/role'
import { push } from '../../frame/push'
import { deviceFingerprint, getSetting, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CloudRecord, type CloudRequest, serverRequest } from '../../server/request'
import { configurationOf, readCloudFiscalConfiguration } from '../setup/cloud-config'
import { isDeviceModeSelected } from './environment'
import { applyFiscalCloudSnapshot } from './snapshot'
import { deviceFiscalEnvironmentStatus } from './status'

/* What the cloud and this computer tell each other about practice and real documents. */

const path = '/api/fiscal/training-mode'

type ModeAnswer = CloudRecord & { trainingMode: boolean }

function assertModeAnswer(answer: CloudRecord): asserts answer is ModeAnswer {
  if (typeof answer.trainingMode !== 'boolean') throw new Error('Resposta fiscal incompleta; modo local preservado.')
}

/*
 * Somebody chooses a mode while answers of the cloud are on their way, or lie remembered. What was asked for before the
 * choice never undoes it.
 */
let choices = 0
let changedAt = 0
const longestMemory = 60_000

/** Counts a choice made at this till; while the number stays the same, it is the newest. */
export function noteModeChoice(): number {
  changedAt = Date.now()
  return ++choices
}

export const isNewestChoice = (choice: number): boolean => choice === choices

export const pendingTraining = (): string => getSetting('device_fiscal_training_pending536')

/** The cloud has it: whatever it said about the mode before is out of date. */
export function forgetPendingTraining(): void {
  setSetting('device_fiscal_training_pending536', '')
  changedAt = Date.now()
}

export const deviceHeader = () => ({ 'x-quorvo-device-fingerprint': deviceFingerprint() })

/** Asks for this computer's mode and keeps the answer. */
export async function readCloudMode(options: CloudRequest): Promise<ModeAnswer> {
  const context = tenantRequestContext()
  const before = `${choices} ${pendingTraining()}`
  const fresh = isWithin(changedAt, longestMemory) ? `&_fresh=${changedAt}` : ''
  const address = `${path}?fingerprint=${encodeURIComponent(deviceFingerprint())}${fresh}`
  const answer = await serverRequest(address, { ...options, retries: 0 })
  assertTenantRequestContext(context)
  assertModeAnswer(answer)
  // While the cloud is busy, what it said some time ago comes again.
  if (answer.stale) return answer
  if (isRecord(answer.deviceRole)) saveDeviceRoleState(answer.deviceRole)
  await learnWhetherEnabled(answer)
  assertTenantRequestContext(context)
  if (before === `${choices} ${pendingTraining()}`) takeOverMode(answer)
  return answer
}

/**
 * Sales get their documents once this computer knows that the company issues any. It may have been set up elsewhere,
 * and an answer about the mode doesn't say it.
 */
async function learnWhetherEnabled({ trainingMode }: ModeAnswer, fresh = false): Promise<void> {
  if (trainingMode || isTruthySetting(getSetting('fiscal_enabled'))) return
  const context = tenantRequestContext()
  try {
    const config = configurationOf(await readCloudFiscalConfiguration({ timeout: 12_000, fresh }))
    assertTenantRequestContext(context)
    if (!isTruthySetting(firstPresent(config, 'enabled', 'fiscalEnabled'))) return
    setSetting('fiscal_enabled', '1')
    push('fiscal:training-mode-updated', deviceFiscalEnvironmentStatus())
  } catch {
    // Asked again with the next answer about the mode.
  }
}

let inTurn = oneAfterAnother()

/**
 * Tells the cloud this computer's choice, one after the other, so that there, too, the last one counts. One that nobody
 * wants any more when its turn comes isn't sent.
 */
export function sendMode(
  trainingMode: boolean,
  options: CloudRequest,
  isWanted: () => boolean,
): Promise<ModeAnswer | null> {
  const context = tenantRequestContext()
  return inTurn(async () => {
    assertTenantRequestContext(context)
    if (!isWanted()) return null
    const body = { fingerprint: deviceFingerprint(), trainingMode }
    const answer = await serverRequest(path, { ...options, method: 'POST', body, headers: deviceHeader(), retries: 0 })
    assertTenantRequestContext(context)
    assertModeAnswer(answer)
    await learnWhetherEnabled(answer, true)
    assertTenantRequestContext(context)
    return answer
  })
}

/** Another company's choices are no concern of the one that is opened now. */
export function forgetSentModes(): void {
  inTurn = oneAfterAnother()
}

/** This computer's mode and the company's, as the cloud has just said them. */
export function takeOverMode(answer: ModeAnswer): { modeChanged?: boolean } {
  rememberFiscalDeviceModeResponse(answer)
  const said = {
    trainingMode: answer.trainingMode,
    fiscalModeRevision: answer.revision,
    fiscalModeUpdatedAt: answer.updatedAt,
    fiscalModePrerequisites: recordOf(answer.prerequisites),
  }
  return applyFiscalCloudSnapshot(
    Object.fromEntries(Object.entries(said).filter(([, value]) => value !== undefined && value !== null)),
  )
}

/** Follows the cloud's word for this computer. A choice of training that it hasn't heard of outlives every answer. */
export function rememberFiscalDeviceModeResponse<Answer extends CloudRecord>(answer: Answer): Answer {
  const before = deviceFiscalEnvironmentStatus()
  const environment = statedEnvironment(answer.environment || answer.effectiveEnvironment)
  const explicit = answer.inherited === false || Number(answer.revision) > 0 || !!answer.updatedAt
  state.db.transaction(() => {
    if (environment && !pendingTraining()) {
      if (explicit) setSettings({ device_fiscal_environment: environment, device_fiscal_mode_selected: '1' })
      else if (!isDeviceModeSelected()) setSetting('device_fiscal_environment', 'inherit')
    }
    setSettings({
      fiscal_host_configuration_ready: answer.hostConfigurationReady === true ? '1' : '0',
      fiscal_host_readiness: JSON.stringify(recordOf(answer.hostReadiness)),
    })
  })()
  const after = deviceFiscalEnvironmentStatus()
  if (
    after.trainingMode !== before.trainingMode ||
    after.productionConfigurationReady !== before.productionConfigurationReady
  )
    push('fiscal:training-mode-updated', after)
  return answer
}
