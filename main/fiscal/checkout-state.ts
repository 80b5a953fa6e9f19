import { isTruthySetting } from '../../common/fiscal/mode'
import { getSetting } from '../frame/settings'
import { deviceFiscalConfiguration } from './mode/status'

/** What the checkout must know of the fiscal side; no certificate, password or token is among it. */
export function localCheckoutFiscalState() {
  const config = deviceFiscalConfiguration()
  const production = !config.trainingMode
  const available = isTruthySetting(config.enabled) && config.productionConfigurationReady
  return {
    environment: config.environment,
    production,
    ready: getSetting('fiscal_production_ready') === '1' && production && available,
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
