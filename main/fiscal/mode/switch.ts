/*
 * Carries out a person's choice of training, production or following the company. Training is
 * stored locally and returned at once, while production waits for the cloud and therefore returns
 * a promise. Each choice is noted as the newest, which is how a slow production request finds out,
 * once answered, that it has been overtaken.
 */
import { type Fields, textOf } from '../../../common/fields'
import { fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { statedEnvironment } from '../../../common/fiscal/mode'
import { recordOf } from '../../../common/json'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { deviceFingerprint, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { withoutSecrets } from '../setup/without-secrets'
import type { DeviceFiscalStatus } from '../types'
import { forgetPendingTraining, isNewestChoice, noteModeChoice, sendMode, takeOverMode } from './cloud-mode'
import { saveLocalFiscalTraining536 } from './pending-training'
import { fiscalTrainingMode } from './pull'
import { deviceFiscalEnvironmentStatus } from './status'

type FiscalModeSwitch = DeviceFiscalStatus & { message?: string }

export function setFiscalTrainingMode(request: {
  trainingMode?: unknown
}): FiscalModeSwitch | Promise<FiscalModeSwitch> {
  // A missing value must not be converted, or a malformed request would pass for a choice.
  if (request?.trainingMode === undefined) throw new Error('Informe trainingMode como true ou false.')
  return setDeviceFiscalTrainingMode(fiscalBooleanServer(request.trainingMode))
}

/**
 * ' HOMOLOGATION ' gives training and a missing mode gives 'inherit', while 'training' is no known
 * name and throws.
 */
export function saveDeviceFiscalEnvironment(request: { mode?: unknown }) {
  const environment = statedEnvironment(request?.mode)
  if (environment) return setDeviceFiscalTrainingMode(environment === 'homologation')
  if (textOf(request?.mode || 'inherit').toLowerCase() !== 'inherit')
    throw new Error('Escolha Seguir o Host, Produção ou Homologação.')
  return followHost()
}

function setDeviceFiscalTrainingMode(training: boolean): FiscalModeSwitch | Promise<FiscalModeSwitch> {
  // Somebody must be logged in by now; both ways record this id in the audit.
  const { id } = state.currentOperator!
  return training ? saveLocalFiscalTraining536(id) : goToProduction(id)
}

/** Until the cloud next says something about this very computer. */
function followHost(): DeviceFiscalStatus {
  // Noted before the settings change, so that a production request still under way can't overrule
  // it.
  noteModeChoice()
  setSettings({
    device_fiscal_training_pending536: '',
    device_fiscal_environment: 'inherit',
    device_fiscal_mode_selected: '0',
  })
  return fiscalTrainingMode()
}

/** Real documents only with the cloud's consent. Whoever chose something else while it took its time is heard first. */
async function goToProduction(operatorId: number): Promise<FiscalModeSwitch> {
  // Taken before the request, to tell afterwards whether the mode really changed.
  const before = deviceFiscalEnvironmentStatus()
  const choice = noteModeChoice()
  const isWanted = () => isNewestChoice(choice)
  // If this fails, the error goes to the caller and none of the steps below is reached.
  const answer = await sendMode(false, { timeout: 25_000, priority: 'interactive', cacheTtl: 0 }, isWanted)
  // Checked again, because another choice may have been made during the wait of up to 25 seconds.
  if (answer && isWanted()) {
    // The cloud may answer production with training; a pending training then stays pending.
    if (!answer.trainingMode) forgetPendingTraining()
    takeOverMode(answer)
    setSettings({ fiscal_mode_updated_at: now(), device_fiscal_mode_selected: '1' })
    audit(operatorId, 'fiscal.device_mode_changed', {
      fingerprint: deviceFingerprint(),
      environment: answer.trainingMode ? 'homologation' : 'production',
      trainingMode: answer.trainingMode,
    })
  }
  // Read after the writes, and also when the answer was dropped: the windows then hear the mode
  // that really holds.
  const status = deviceFiscalEnvironmentStatus()
  push('fiscal:training-mode-updated', status)
  scheduleOperationalSync('fiscal-training-mode-changed')
  return withoutSecrets(switched(answer ?? {}, before, status))
}

/**
 * The till's status overrides the cloud's fields of the same name, and the values listed after it
 * override both. Going from training to production gives `changed: true` even if the answer
 * doesn't say so.
 */
const switched = (answer: Fields, before: DeviceFiscalStatus, status: DeviceFiscalStatus): FiscalModeSwitch => ({
  ...answer,
  ...status,
  changed: answer.changed === true || status.trainingMode !== before.trainingMode,
  prerequisites: recordOf(answer.prerequisites),
  hostReadiness: recordOf(answer.hostReadiness),
  hostConfigurationReady: status.productionConfigurationReady,
  fiscalIssuanceEnabled: !status.trainingMode,
  nonFiscalTraining: status.trainingMode,
  canEdit: true,
  readOnly: false,
  message: status.trainingMode
    ? 'O caixa continua em Treinamento até confirmar a configuração fiscal de produção.'
    : 'Produção fiscal ativada neste computador.',
})
