import type { Fields } from '../../../common/fields'
import { normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { applyFiscalEnvironmentCredentials, fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { fiscalModeOf, isTruthySetting, statedEnvironment } from '../../../common/fiscal/mode'
import { storedRecord } from '../../../common/json'
import { getSetting } from '../../frame/settings'
import { deviceFiscalEnvironmentMode } from '../settings'
import type { DeviceFiscalConfiguration } from '../types'

/** Whether this computer was ever given a mode of its own, here or by the cloud. */
export const isDeviceModeSelected = (): boolean => getSetting('device_fiscal_mode_selected') === '1'

/**
 * The company's set-up as it counts at this till. A record that says which environment was asked for is believed: what
 * the cloud sends on top of it moves nobody into production before its mode has been stored.
 */
export function applyDeviceFiscalEnvironment(given: Fields): DeviceFiscalConfiguration {
  const config = normalizeFiscalDefaults(given)
  const deviceEnvironmentMode = deviceFiscalEnvironmentMode()
  const requestedEnvironment =
    deviceEnvironmentMode === 'inherit'
      ? (statedEnvironment(config.requestedEnvironment) ?? config.environment)
      : deviceEnvironmentMode
  const hostHasSpoken = Object.keys(storedRecord(getSetting('fiscal_host_readiness'))).length > 0
  const productionConfigurationReady = hostHasSpoken
    ? getSetting('fiscal_host_configuration_ready') === '1'
    : fiscalBooleanServer(config.productionReady)
  const production = requestedEnvironment === 'production' && (config.modeConfigured || isDeviceModeSelected())
  const mode = fiscalModeOf(!production)
  return {
    ...config,
    ...applyFiscalEnvironmentCredentials(config, mode.environment),
    ...mode,
    productionBlocked: production && !(isTruthySetting(config.enabled) && productionConfigurationReady),
    inheritedEnvironment: config.environment,
    requestedEnvironment,
    productionConfigurationReady,
    deviceEnvironmentMode,
    deviceEnvironmentOverride: deviceEnvironmentMode !== 'inherit',
    globalMode: false,
    managedByHost: false,
  }
}
