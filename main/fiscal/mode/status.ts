/*
 * Derives the fiscal mode of this computer from stored settings and the logged-in operator, anew
 * at each call. The configuration decides between the till's own choice and the company's; the
 * status adds revision, readiness and the computer's role for the screens. As nothing is cached
 * here, a caller that wants to compare must take one status before its change and another after
 * it.
 */
import { hostname } from 'node:os'
import { atLeast } from '../../../common/fiscal/configuration'
import { storedRecord } from '../../../common/json'
import { localRegisterCode } from '../../computer/register-code'
import { deviceRoleState } from '../../computer/role'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { localNfseConfig } from '../setup/local-config'
import { withoutSecrets } from '../setup/without-secrets'
import type { DeviceFiscalConfiguration, DeviceFiscalStatus } from '../types'
import { applyDeviceFiscalEnvironment, isDeviceModeSelected } from './environment'

/** The set-up by which this computer issues now, without asking anybody. */
export const deviceFiscalConfiguration = (): DeviceFiscalConfiguration =>
  applyDeviceFiscalEnvironment(localNfseConfig())

/** How often the company's mode has changed, as far as this computer has heard. */
export const storedRevision = (): number => atLeast(0, getSetting('fiscal_mode_revision'))

/**
 * `environment` and `effectiveEnvironment` carry the same value, the one in force;
 * `inheritedEnvironment` is kept apart from it.
 */
export function deviceFiscalEnvironmentStatus(): DeviceFiscalStatus {
  const config = deviceFiscalConfiguration()
  const deviceRole = deviceRoleState()
  // Being logged in is the whole condition here; no role or permission is looked at.
  const canEdit = state.currentOperator !== null
  return {
    ok: true,
    mode: config.deviceEnvironmentMode,
    environment: config.environment,
    effectiveEnvironment: config.environment,
    inheritedEnvironment: config.inheritedEnvironment,
    trainingMode: config.trainingMode,
    fiscalMode: config.fiscalMode,
    override: config.deviceEnvironmentOverride,
    modeConfigured: config.modeConfigured || isDeviceModeSelected(),
    productionConfigurationReady: config.productionConfigurationReady,
    canEdit,
    readOnly: !canEdit,
    revision: storedRevision(),
    updatedAt: getSetting('fiscal_mode_updated_at'),
    prerequisites: withoutSecrets(storedRecord(getSetting('fiscal_mode_prerequisites'))),
    hostConfigurationReady: getSetting('fiscal_host_configuration_ready') === '1',
    hostReadiness: withoutSecrets(storedRecord(getSetting('fiscal_host_readiness'))),
    isHost: deviceRole.isHost,
    deviceRole,
    deviceName: hostname(),
    registerCode: localRegisterCode(),
  }
}
