/*
 * Turns a loose record of fiscal settings into a complete configuration without changing the
 * record. normalizeFiscalDefaults settles the mode first, since the environment that follows from
 * it decides which CSC fills the general fields. Tax and service defaults are then derived from
 * the same raw record, and everything derived is laid over the fields passed through. Codes that
 * do not fit are replaced by usual values instead of raising an error.
 */
import type { Fields } from '../fields'
import { firstFilled, fiscalEnvironmentCredentials } from './credentials'
import { type FiscalMode, firstPresent, isTruthySetting, resolveFiscalMode } from './mode'
import { normalizeBrazilZip } from './postcodes'

/**
 * Both values are non-empty texts and so truthy in JavaScript: compare with '1' or use
 * isTruthySetting, never a bare condition.
 */
type Flag = '1' | '0'

/** How a company issues fiscal documents, whoever told it: the cloud, the settings or a form. */
export type FiscalConfiguration = FiscalMode & {
  [more: string]: unknown
  fiscalModeRevision: number
  fiscalModeUpdatedAt: string
  zipCode: string
  /**
   * Repeats the code of the environment the mode resolved to; the pairs below keep both
   * environments side by side.
   */
  csc: string
  cscId: string
  cscConfigured: Flag
  cscProduction: string
  cscIdProduction: string
  cscProductionConfigured: Flag
  cscHomologation: string
  cscIdHomologation: string
  cscHomologationConfigured: Flag
  enabled: Flag
  nfceEnabled: Flag
  nfeEnabled: Flag
  nfseEnabled: Flag
  issueMode: 'automatic' | 'ask'
  autoIssue: Flag
  businessActivity: string
  defaultMerchandiseSource: 'own' | 'third_party'
  defaultCfop: string
  defaultCsosn: string
  defaultCst: string
  defaultOrigin: string
  defaultUnit: string
  crt: '1' | '2' | '3' | '4'
}

/**
 * Words outside isTruthySetting's list become '0', "sim" among them.
 */
const yesNo = (value: unknown): Flag => (isTruthySetting(value) ? '1' : '0')

/** A code of so many digits, however it was punctuated. */
export function codeOf(value: unknown, digits: number, usual: string): string {
  const code = String(value ?? '').replace(/\D/g, '')
  // A wrong length is neither cut nor padded: '1020' asked for three digits gives the usual code,
  // even where that happens to be '102'.
  return code.length === digits ? code : usual
}

/**
 * Compares strictly, without folding case, so a number has to be made a text first, as is done for
 * crt.
 */
const choice = <Value extends string>(value: unknown, allowed: readonly Value[], usual: Value): Value =>
  allowed.find(one => one === value) ?? usual

/** The least for what is no number. */
export const atLeast = (least: number, value: unknown): number => {
  // Blank text and null count as 0 here, so atLeast(1, '') gives 1 through the maximum; undefined
  // and words give the least through the NaN check.
  const number = Number(value)
  return Number.isNaN(number) ? least : Math.max(least, number)
}

export function issueModeOf(stated: string, autoIssue: boolean): 'automatic' | 'ask' {
  const mode = stated.trim().toLowerCase()
  // A stated mode outranks the old flag, which is asked only when the word is missing or unknown.
  if (mode === 'automatic' || mode === 'ask') return mode
  return autoIssue ? 'automatic' : 'ask'
}

/** New documents are NFC-e alone; what a record says of other kinds is no longer asked. */
const fixed = {
  nfeEnabled: '0',
  nfceEnabled: '1',
  nfseEnabled: '0',
  customerDocumentMode: 'optional',
  preferredDocumentType: 'nfce',
  model: 65,
  nfseProviderMode: 'disabled',
  nfseApiUrl: '',
  nfseApiToken: '',
  fiscalModeGlobal: true,
  fiscalModeManagedByHost: true,
} as const

/** What goods are sold under, by where they come from and where they go. */
function taxDefaults(config: Fields) {
  const activities = ['commerce', 'manufacturing', 'service', 'mixed'] as const
  const businessActivity = choice(config.businessActivity, activities, 'commerce')
  // Works on the activity already narrowed: 'retail' has become 'commerce' by now and gives
  // 'third_party', hence 5102.
  const source = choice(
    config.defaultMerchandiseSource,
    ['own', 'third_party'],
    businessActivity === 'manufacturing' ? 'own' : 'third_party',
  )
  // Both are settled before defaultCfop, which falls back on one of them: a manufacturer with 5103
  // as its own same-state code and no defaultCfop gets 5103.
  const own = codeOf(config.defaultCfopSameStateOwn, 4, '5101')
  const bought = codeOf(config.defaultCfopSameStateThirdParty, 4, '5102')
  return {
    businessActivity,
    defaultMerchandiseSource: source,
    defaultCfopSameStateOwn: own,
    defaultCfopSameStateThirdParty: bought,
    defaultCfopOtherStateOwn: codeOf(config.defaultCfopOtherStateOwn, 4, '6101'),
    defaultCfopOtherStateThirdParty: codeOf(config.defaultCfopOtherStateThirdParty, 4, '6102'),
    defaultCfop: codeOf(config.defaultCfop, 4, source === 'own' ? own : bought),
    defaultCsosn: codeOf(config.defaultCsosn, 3, '102'),
    defaultCst: codeOf(config.defaultCst, 2, '00'),
    defaultOrigin: codeOf(config.defaultOrigin, 1, '0'),
    defaultUnit:
      String(config.defaultUnit ?? '')
        .trim()
        .toUpperCase() || 'UN',
    crt: choice(String(config.crt ?? ''), ['1', '2', '3', '4'], '1'),
  }
}

function serviceDefaults(config: Fields) {
  // firstFilled skips a blank field and tries the next name, while firstPresent stops at it: a
  // blank defaultIssRate gives 0 even if default_iss_rate is filled.
  return {
    municipalRegistration: firstFilled(config, 'municipalRegistration', 'municipal_registration'),
    nfseCityCode: codeOf(firstFilled(config, 'nfseCityCode', 'nfse_city_code', 'cityCode'), 7, ''),
    nfseSeries: firstFilled(config, 'nfseSeries', 'nfse_series') || '1',
    nfseNumber: atLeast(1, firstFilled(config, 'nfseNumber', 'nfse_number')),
    defaultServiceListCode: firstFilled(config, 'defaultServiceListCode', 'default_service_list_code'),
    defaultMunicipalServiceCode: firstFilled(config, 'defaultMunicipalServiceCode', 'default_municipal_service_code'),
    defaultServiceCnae: firstFilled(config, 'defaultServiceCnae', 'default_service_cnae')
      .replace(/\D/g, '')
      .slice(0, 7),
    defaultIssRate: atLeast(0, firstPresent(config, 'defaultIssRate', 'default_iss_rate')),
    defaultIssWithheld: yesNo(firstPresent(config, 'defaultIssWithheld', 'default_iss_withheld')),
    nfseRequireRecipientDocument: yesNo(
      firstPresent(config, 'nfseRequireRecipientDocument', 'nfse_require_recipient_document'),
    ),
  }
}

function credentials(config: Fields, environment: string) {
  // The environment asked for may differ from the record's own, to which its general code belongs.
  // With csc 'A1', environment 'production' and trainingMode true, homologation is asked: csc
  // comes out empty and cscProduction holds 'A1'.
  const codes = fiscalEnvironmentCredentials(config, environment)
  return {
    csc: codes.csc,
    cscId: codes.cscId,
    cscConfigured: yesNo(codes.configured),
    cscProduction: codes.productionCsc,
    cscIdProduction: codes.productionId,
    cscProductionConfigured: yesNo(codes.productionConfigured),
    cscHomologation: codes.homologationCsc,
    cscIdHomologation: codes.homologationId,
    cscHomologationConfigured: yesNo(codes.homologationConfigured),
  }
}

/** Any record of a fiscal set-up in its one true form; fields that are not named here pass through. */
export function normalizeFiscalDefaults(given: unknown): FiscalConfiguration {
  // Null, arrays and plain values count as an empty record and give the defaults.
  const config: Fields = typeof given === 'object' && given !== null && !Array.isArray(given) ? (given as Fields) : {}
  const mode = resolveFiscalMode(config)
  const zip = normalizeBrazilZip(
    firstFilled(config, 'zipCode', 'zip_code', 'cep', 'postalCode', 'postal_code', 'companyZip', 'company_zip'),
  )
  const enabled = yesNo(firstPresent(config, 'enabled', 'fiscalEnabled'))
  const issueMode = issueModeOf(
    firstFilled(config, 'issueMode', 'fiscalIssueMode', 'fiscal_issue_mode'),
    isTruthySetting(config.autoIssue),
  )
  // The order of the spreads matters: the raw record comes first so that each normalized value
  // overrides it. Zip, enabled and issue mode are written under several names to keep those
  // readers in agreement. autoIssue follows the settled mode, so 'ask' beside a set flag gives
  // '0'.
  return {
    ...config,
    ...fixed,
    ...mode,
    fiscalTrainingMode: mode.trainingMode,
    fiscalModeRevision: atLeast(0, firstPresent(config, 'fiscalModeRevision', 'fiscal_mode_revision')),
    fiscalModeUpdatedAt: String(firstPresent(config, 'fiscalModeUpdatedAt', 'fiscal_mode_updated_at') ?? ''),
    zipCode: zip,
    postalCode: zip,
    cep: zip,
    ...credentials(config, mode.environment),
    enabled,
    fiscalEnabled: enabled,
    issueMode,
    fiscalIssueMode: issueMode,
    autoIssue: issueMode === 'automatic' ? '1' : '0',
    autoConnect: yesNo(config.autoConnect ?? '1'),
    ibsCbsEnabled: yesNo(config.ibsCbsEnabled),
    fallbackEnabled: yesNo(config.fallbackEnabled),
    ...taxDefaults(config),
    ...serviceDefaults(config),
  }
}
