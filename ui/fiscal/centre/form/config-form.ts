import type { Fields } from '../../../../common/fields'
import { normalizeFiscalDefaults } from '../../../../common/fiscal/configuration'
import { fiscalBooleanServer, fiscalEnvironmentCredentials } from '../../../../common/fiscal/credentials'
import { firstPresent, fiscalModeOf } from '../../../../common/fiscal/mode'
import { normalizeBrazilZip } from '../../../../common/fiscal/postcodes'

const switches = [
  ...['enabled', 'fiscalEnabled', 'nfeEnabled', 'nfceEnabled', 'nfseEnabled', 'autoIssue', 'autoConnect'],
  ...['ibsCbsEnabled', 'fallbackEnabled', 'defaultIssWithheld', 'nfseRequireRecipientDocument'],
]

const isProduction = (environment: unknown) => String(environment ?? '').toLowerCase() === 'production'

/** Any record of the set-up as the form edits it: the common rules for its values, and real booleans for its switches. */
export function normalizeFiscalConfigForm(given: Fields): Fields {
  const production = isProduction(given.environment)
  const config: Record<string, unknown> = normalizeFiscalDefaults(given)
  for (const name of switches) config[name] = fiscalBooleanServer(config[name])
  const codes = fiscalEnvironmentCredentials(given, production ? 'production' : 'homologation')
  return {
    ...config,
    ...fiscalModeOf(!production),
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

/** The same set-up as it counts in the other environment, with that one's codes. */
export function fiscalConfigForEnvironment(given: Fields, environment: unknown): Fields {
  const { csc: _, cscId: __, cscConfigured: ___, ...config } = normalizeFiscalConfigForm(given)
  return normalizeFiscalConfigForm({
    ...config,
    environment: isProduction(environment) ? 'production' : 'homologation',
  })
}
