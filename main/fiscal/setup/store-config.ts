/*
 * Translates a fiscal configuration into this computer's settings. persistFiscalLocalConfiguration
 * settles the training mode first, then stores the codes and the groups of mode, issue, service
 * and readiness settings in one transaction. Some groups keep a stored value when the
 * configuration is silent and others overwrite it with a blank or a default, so callers should
 * pass a configuration that is already merged with the local one.
 */
import { type Fields, textOf } from '../../../common/fields'
import { atLeast, issueModeOf } from '../../../common/fiscal/configuration'
import { firstFilled, fiscalBooleanServer, fiscalEnvironmentCredentials } from '../../../common/fiscal/credentials'
import { firstPresent, fiscalModeOf } from '../../../common/fiscal/mode'
import { isRecord, type JsonRecord } from '../../../common/json'
import type { SettingsOf } from '../../../common/settings/table'
import { digitsOf } from '../../../common/text'
import { now } from '../../frame/clock'
import { getSetting, setSecureSetting, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'

export const yesNo = (on: boolean) => (on ? '1' : '0')
/**
 * Keeps leading zeros because the id stays text: '000001' remains '000001', and of eight digits
 * the first six count.
 */
export const cscIdOf = (value: unknown): string => digitsOf(value).slice(0, 6)

/**
 * Keeps a configuration where checkout and issuing begin, in this computer's settings, and how far the company is with
 * it.
 */
export function persistFiscalLocalConfiguration(config: Fields, readiness: JsonRecord): void {
  // Only a missing mode falls back to the stored one; a stated false is an answer and ends
  // training.
  const stated = firstPresent(config, 'trainingMode', 'fiscalTrainingMode') ?? getSetting('fiscal_training_mode')
  const training = fiscalBooleanServer(stated)
  const write = () => {
    storeCodes(config)
    setSettings({
      ...modeSettings(config, training),
      ...issueSettings(config),
      ...serviceSettings(config),
      ...readinessSettings(training, readiness),
    })
  }
  // The wrapper returns a function, hence the second call. If one write throws, the database takes
  // back all of them, so codes and mode can't end up from different saves.
  state.db.transaction(write)()
}

/**
 * Revision, time and prerequisites keep their stored values when the configuration lacks them. The
 * document kind is fixed: whatever the configuration says, nfce is on, and nfe and nfse are off.
 */
export const modeSettings = (config: Fields, training: boolean): SettingsOf<unknown> => ({
  fiscal_enabled: yesNo(fiscalBooleanServer(firstPresent(config, 'enabled', 'fiscalEnabled'))),
  fiscal_environment: fiscalModeOf(training).environment,
  fiscal_training_mode: yesNo(training),
  fiscal_mode_revision: atLeast(0, config.fiscalModeRevision ?? getSetting('fiscal_mode_revision')),
  fiscal_mode_updated_at: config.fiscalModeUpdatedAt ?? getSetting('fiscal_mode_updated_at'),
  ...(isRecord(config.fiscalModePrerequisites) && {
    fiscal_mode_prerequisites: JSON.stringify(config.fiscalModePrerequisites),
  }),
  fiscal_document_type: 'nfce',
  fiscal_document_model: '65',
  nfe_enabled: '0',
  nfce_enabled: '1',
  nfse_enabled: '0',
})

/** A code goes into protected storage alone. One that isn't given leaves the stored one, its id and its mark. */
function storeCodes(config: Fields): void {
  const codes = fiscalEnvironmentCredentials(config)
  const given = {
    production: [codes.productionCsc, codes.productionId, config.cscProductionConfigured],
    homologation: [codes.homologationCsc, codes.homologationId, config.cscHomologationConfigured],
  } as const
  for (const name of ['production', 'homologation'] as const) {
    const [code, id, configured] = given[name]
    setSecureSetting(`nfce_csc_${name}`, code)
    // An id without digits adds no key, so the stored id survives. The mark becomes '1' through a
    // code, through the configuration or because it was '1' already; this function therefore never
    // turns it back to '0', and a removal has to do that itself.
    setSettings({
      ...(cscIdOf(id) && { [`nfce_csc_id_${name}`]: cscIdOf(id) }),
      [`nfce_csc_configured_${name}`]: yesNo(
        code !== '' || fiscalBooleanServer(configured) || getSetting(`nfce_csc_configured_${name}`) === '1',
      ),
    })
  }
}

/** By which regime notes are issued. What doesn't name one leaves it as it is. */
export function keepRegime(crt: unknown): void {
  const regime = textOf(crt)
  if (regime) setSetting('company_crt', regime)
}

/**
 * The automatic flag is derived from the chosen mode, so the two settings can't contradict each
 * other. A configuration that doesn't mention autoConnect switches it on.
 */
export function issueSettings(config: Fields): SettingsOf<unknown> {
  const stated = firstFilled(config, 'issueMode', 'fiscalIssueMode', 'fiscal_issue_mode')
  const issueMode = issueModeOf(stated, fiscalBooleanServer(config.autoIssue))
  return {
    fiscal_issue_mode: issueMode,
    fiscal_auto_issue: yesNo(issueMode === 'automatic'),
    fiscal_customer_document_mode: 'optional',
    fiscal_auto_connect: yesNo(fiscalBooleanServer(config.autoConnect ?? '1')),
  }
}

/** No service document is issued; what a company has entered for the day on which they are stays. */
function serviceSettings(config: Fields): SettingsOf<unknown> {
  // The city code is the exception in this group: without one the key is left out and the stored
  // code stays. The other fields are written even when blank, so a missing municipalRegistration
  // would empty company_im.
  const cityCode = firstFilled(config, 'nfseCityCode', 'cityCode')
  return {
    nfse_provider_mode: 'disabled',
    nfse_api_url: '',
    nfse_api_token: '',
    nfse_series: textOf(config.nfseSeries) || '1',
    nfse_number: atLeast(1, config.nfseNumber),
    default_service_list_code: textOf(config.defaultServiceListCode),
    default_municipal_service_code: textOf(config.defaultMunicipalServiceCode),
    default_service_cnae: textOf(config.defaultServiceCnae),
    default_iss_rate: atLeast(0, config.defaultIssRate),
    default_iss_withheld: yesNo(fiscalBooleanServer(config.defaultIssWithheld)),
    nfse_require_recipient_document: yesNo(fiscalBooleanServer(config.nfseRequireRecipientDocument)),
    company_im: textOf(config.municipalRegistration),
    ...(cityCode && { company_city_code: cityCode }),
  }
}

/**
 * Training can make the mode ready but never production: ready true gives '1' and '0' in training,
 * '1' and '1' outside it. Outside training, productionReady true alone gives '0' and '1'.
 */
function readinessSettings(training: boolean, readiness: JsonRecord): SettingsOf<unknown> {
  // Only the boolean true counts; a '1' or "true" as text is not ready.
  const ready = readiness.ready === true
  const usual = training
    ? 'Modo treinamento pronto para emitir em homologação.'
    : 'Configuração fiscal pronta para produção.'
  // A given reason goes before the usual sentences, even when the state is ready, and is cut to
  // 1000 characters.
  const reason = firstFilled(readiness, 'message', 'error', 'reason')
  return {
    fiscal_mode_ready: yesNo(ready),
    fiscal_production_ready: yesNo(!training && (readiness.productionReady === true || ready)),
    fiscal_readiness_reason: (reason || (ready ? usual : 'Configuração fiscal ainda não está pronta.')).slice(0, 1000),
    fiscal_readiness_checked_at: now(),
  }
}
