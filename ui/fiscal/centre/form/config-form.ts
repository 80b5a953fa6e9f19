import type { Fields } from '../../../../common/fields'
import { normalizeFiscalDefaults } from '../../../../common/fiscal/configuration'
import { fiscalBooleanServer, fiscalEnvironmentCredentials } from '../../../../common/fiscal/credentials'
import { type FiscalEnvironment, firstPresent, fiscalModeOf } from '../../../../common/fiscal/mode'
import { normalizeBrazilZip } from '../../../../common/fiscal/postcodes'

const switches = [
  ...['enabled', 'fiscalEnabled', 'nfeEnabled', 'nfceEnabled', 'nfseEnabled', 'autoIssue', 'autoConnect'],
  ...['ibsCbsEnabled', 'fallbackEnabled', 'defaultIssWithheld', 'nfseRequireRecipientDocument'],
]

/** Any record of the set-up as the form edits it: the common rules for its values, and real booleans for its switches. */
export function normalizeFiscalConfigForm(given: Fields): Fields {
  const config: Record<string, unknown> = normalizeFiscalDefaults(given)
  for (const name of switches) config[name] = fiscalBooleanServer(config[name])
  const codes = fiscalEnvironmentCredentials(given)
  return {
    ...config,
    ...fiscalModeOf(codes.environment !== 'production'),
    // An emptied field is empty: only where there is none does another name count.
    zipCode: normalizeBrazilZip(
      firstPresent(given, 'zipCode', 'zip_code', 'cep', 'postalCode', 'postal_code', 'companyZip', 'company_zip'),
    ),
    csc: codes.csc,
    cscId: codes.cscId,
    cscConfigured: codes.configured,
    cscProductionConfigured: codes.productionConfigured,
    cscHomologationConfigured: codes.homologationConfigured,
  }
}

/** The general fields repeat the codes of one environment: kept, they would come back into a field that was emptied. */
export function withoutGeneralCodes(given: Fields): Fields {
  const { csc: _, cscId: __, cscConfigured: ___, ...config } = normalizeFiscalConfigForm(given)
  return config
}

/** The same set-up as it counts in the other environment, with that one's codes. */
export const fiscalConfigForEnvironment = (given: Fields, environment: FiscalEnvironment): Fields =>
  normalizeFiscalConfigForm({ ...withoutGeneralCodes(given), environment })
