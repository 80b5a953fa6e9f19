import type { Fields } from '../../common/fields'
import { atLeast, issueModeOf } from '../../common/fiscal/configuration'
import { type FiscalEnvironment, fiscalModeOf, statedEnvironment } from '../../common/fiscal/mode'
import { getSetting } from '../frame/settings'
import { paperSettingsIn, type SettingValues, settingsWith } from '../printing/settings'

/** This computer's own choice between practice and real documents, against the company's. */
export const deviceFiscalEnvironmentMode = (): 'inherit' | FiscalEnvironment =>
  statedEnvironment(getSetting('device_fiscal_environment')) ?? 'inherit'

/** How notes are issued here, and the paper on which they come. */
export function fiscalSettings(overrides?: Fields) {
  const values = settingsWith(overrides)
  return { ...fiscalPart(values), ...paperSettingsIn(values) }
}

function fiscalPart(values: SettingValues) {
  const own = deviceFiscalEnvironmentMode()
  const training = own === 'inherit' ? values.fiscal_training_mode === '1' : own === 'homologation'
  const issueMode = issueModeOf(values.fiscal_issue_mode || '', values.fiscal_auto_issue === '1')
  return {
    operationMode: values.operation_mode || 'non_fiscal',
    ...fiscalModeOf(training),
    fiscalModeRevision: atLeast(0, values.fiscal_mode_revision),
    provider: values.fiscal_provider || 'none',
    apiUrl: values.fiscal_api_url || '',
    token: getSetting('fiscal_api_token'),
    documentType: 'nfce' as const,
    nfseEnabled: false as const,
    nfseProviderMode: 'disabled' as const,
    nfseApiUrl: '' as const,
    nfseApiToken: '' as const,
    nfseSeries: values.nfse_series || '1',
    nfseNumber: atLeast(1, values.nfse_number),
    defaultServiceListCode: values.default_service_list_code || '',
    defaultMunicipalServiceCode: values.default_municipal_service_code || '',
    defaultServiceCnae: values.default_service_cnae || '',
    defaultIssRate: Number(values.default_iss_rate) || 0,
    defaultIssWithheld: values.default_iss_withheld === '1',
    nfseRequireRecipientDocument: values.nfse_require_recipient_document === '1',
    issueMode,
    autoIssue: issueMode === 'automatic',
    customerDocumentMode: 'optional' as const,
  }
}
