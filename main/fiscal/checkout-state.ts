import { flag } from '../../common/fiscal/mode'
import { getSetting } from '../frame/settings'
import { deviceFiscalConfiguration } from './mode/status'
import type { DeviceFiscalConfiguration } from './types'

/** What the checkout must know of the fiscal side; no certificate, password or token is among it. */
export type CheckoutFiscalState = ReturnType<typeof localCheckoutFiscalState>

export const localCheckoutFiscalState = () =>
  checkoutFiscalState(deviceFiscalConfiguration(), getSetting('fiscal_production_ready') === '1')

function checkoutFiscalState(config: DeviceFiscalConfiguration, ready: boolean) {
  const production = !config.trainingMode
  const available = flag(config.enabled) && config.productionConfigurationReady
  return {
    environment: config.environment,
    production,
    ready: ready && production && available,
    blocked: production && !available,
    preferredDocumentType: String(config.preferredDocumentType || 'nfce'),
    issueMode: config.issueMode,
    config: {
      enabled: config.enabled,
      nfceEnabled: config.nfceEnabled,
      nfeEnabled: config.nfeEnabled,
      environment: config.environment,
      trainingMode: config.trainingMode,
      productionConfigurationReady: config.productionConfigurationReady,
      issueMode: config.issueMode,
      preferredDocumentType: config.preferredDocumentType,
      // The till names what a service's document still lacks, and nothing else.
      municipalRegistration: config.municipalRegistration,
      nfseCityCode: config.nfseCityCode,
      defaultServiceListCode: config.defaultServiceListCode,
      certificateConfigured: getSetting('fiscal_certificate_cloud_configured') === '1',
    },
  }
}
