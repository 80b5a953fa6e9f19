import type { Fields } from '../../../common/fields'
import {
  atLeast,
  type FiscalConfiguration,
  issueModeOf,
  normalizeFiscalDefaults,
} from '../../../common/fiscal/configuration'
import { applyFiscalEnvironmentCredentials } from '../../../common/fiscal/credentials'
import { fiscalModeOf } from '../../../common/fiscal/mode'
import { storedRecord } from '../../../common/json'
import type { SettingKey } from '../../../common/settings/table'
import { getSecureSetting, getSetting, storedValue } from '../../frame/settings'
import { applyDeviceFiscalEnvironment } from '../mode/environment'

/** What is taken as it is stored. Only what was ever stored is part of the record: the cloud's word counts elsewhere. */
const plainFields = {
  enabled: 'fiscal_enabled',
  fiscalEnabled: 'fiscal_enabled',
  environment: 'fiscal_environment',
  trainingMode: 'fiscal_training_mode',
  fiscalModeUpdatedAt: 'fiscal_mode_updated_at',
  cscIdProduction: 'nfce_csc_id_production',
  cscProductionConfigured: 'nfce_csc_configured_production',
  cscIdHomologation: 'nfce_csc_id_homologation',
  cscHomologationConfigured: 'nfce_csc_configured_homologation',
  productionReady: 'fiscal_production_ready',
  readinessReason: 'fiscal_readiness_reason',
  model: 'fiscal_document_model',
  nfeEnabled: 'nfe_enabled',
  nfceEnabled: 'nfce_enabled',
  nfseEnabled: 'nfse_enabled',
  autoIssue: 'fiscal_auto_issue',
  autoConnect: 'fiscal_auto_connect',
  preferredDocumentType: 'fiscal_document_type',
  nfseProviderMode: 'nfse_provider_mode',
  municipalRegistration: 'company_im',
  nfseCityCode: 'company_city_code',
  nfseSeries: 'nfse_series',
  defaultServiceListCode: 'default_service_list_code',
  defaultMunicipalServiceCode: 'default_municipal_service_code',
  defaultServiceCnae: 'default_service_cnae',
  defaultIssWithheld: 'default_iss_withheld',
  nfseRequireRecipientDocument: 'nfse_require_recipient_document',
  nfseApiUrl: 'nfse_api_url',
} satisfies Record<string, SettingKey>

const numberFields = {
  fiscalModeRevision: ['fiscal_mode_revision', 0],
  nfseNumber: ['nfse_number', 1],
  defaultIssRate: ['default_iss_rate', 0],
} satisfies Record<string, [SettingKey, number]>

/**
 * The company's fiscal set-up as this computer's settings know it, with its own choice between practice and real
 * documents. Neither the company's address nor its taxes or certificate are among it: the cloud's answer is laid over it.
 */
export function localNfseConfig(): Fields {
  const config: Record<string, unknown> = {
    nfseApiToken: '',
    nfseApiTokenConfigured: getSetting('nfse_api_token') !== '',
  }
  const add = (field: string, key: SettingKey, read: (stored: string) => unknown = stored => stored) => {
    const stored = storedValue(key)
    if (stored !== undefined) config[field] = read(stored)
  }
  for (const [field, key] of Object.entries(plainFields)) add(field, key)
  for (const [field, [key, least]] of Object.entries(numberFields)) add(field, key, stored => atLeast(least, stored))

  add('fiscalModePrerequisites', 'fiscal_mode_prerequisites', storedRecord)
  add('customerDocumentMode', 'fiscal_customer_document_mode', () => 'optional')
  const [mode, automatic] = [storedValue('fiscal_issue_mode'), storedValue('fiscal_auto_issue')]
  if (mode !== undefined || automatic !== undefined) config.issueMode = issueModeOf(mode ?? '', automatic === '1')
  for (const [environment, name] of [
    ['Production', 'nfce_csc_production'],
    ['Homologation', 'nfce_csc_homologation'],
  ] as const) {
    const code = getSecureSetting(name)
    if (code) Object.assign(config, { [`csc${environment}`]: code, [`csc${environment}Configured`]: '1' })
  }

  const own = applyDeviceFiscalEnvironment(config)
  return {
    ...config,
    requestedEnvironment: own.requestedEnvironment,
    productionConfigurationReady: own.productionConfigurationReady,
    environment: own.environment,
    trainingMode: own.trainingMode,
    fiscalMode: own.fiscalMode,
    deviceEnvironmentMode: own.deviceEnvironmentMode,
  }
}

/** As above in its one true form: what the screens show while the cloud is silent. */
export const normalizedLocalConfig = (): FiscalConfiguration => normalizeFiscalDefaults(localNfseConfig())

/**
 * A configuration as it counts at this computer. Practice or real documents are chosen elsewhere: no save, and nothing
 * that the cloud answers to one, moves the computer from one to the other.
 */
export function inOwnMode(config: FiscalConfiguration): FiscalConfiguration {
  const mode = fiscalModeOf(localNfseConfig().trainingMode === true)
  return { ...config, ...applyFiscalEnvironmentCredentials(config, mode.environment), ...mode }
}
