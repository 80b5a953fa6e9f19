/*
 * Merges a cloud answer into the local fiscal configuration, stores the result and announces a
 * changed mode. The answer's values are laid over the local ones and normalized; mode, certificate
 * facts and summary are then written in one transaction. The summary comes last because it reads
 * back settings that the step before it has just written. Audit, push and data event follow once
 * the transaction is done, so none of them can undo it.
 */
import { normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { firstFilled, fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { firstPresent } from '../../../common/fiscal/mode'
import { isRecord, type JsonRecord, recordOf, storedRecord } from '../../../common/json'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { localNfseConfig } from '../setup/local-config'
import { issueSettings, keepRegime, modeSettings, yesNo } from '../setup/store-config'
import { deviceFiscalEnvironmentStatus, storedRevision } from './status'

/**
 * Keeps what the cloud says of the company's fiscal set-up: an answer, or its `config`. What it leaves out stays as it
 * is here; a mere answer about the mode thus says nothing of certificate and codes.
 */
export function applyFiscalCloudSnapshot(snapshot: unknown) {
  const answer = recordOf(snapshot)
  // An answer without fields says nothing, so not even the time of synchronization is touched.
  if (Object.keys(answer).length === 0) return { ok: true as const, skipped: true as const }
  // The order decides: local values first, the cloud's over them. The fields come from `config` if
  // that is a record, otherwise from the answer itself.
  const config = normalizeFiscalDefaults({
    ...localNfseConfig(),
    ...(isRecord(answer.config) ? answer.config : answer),
  })
  // Must be read before the transaction, which overwrites both settings.
  const before = { training: getSetting('fiscal_training_mode') === '1', revision: storedRevision() }

  state.db.transaction(() => {
    storeMode(config, answer)
    storeCloudHoldings(answer)
    storeSummary(config)
  })()

  // A higher revision counts even if the mode is the same: with 3 stored, training again at
  // revision 4 is a change, at revision 3 it isn't. A different mode counts whatever its revision.
  const modeChanged = config.trainingMode !== before.training || config.fiscalModeRevision > before.revision
  if (modeChanged) tellModeChange(config, before)
  const certificateConfigured = getSetting('fiscal_certificate_cloud_configured') === '1'
  // Sets the provider when there is a reason to, and doesn't clear it when there is none.
  if (certificateConfigured || config.enabled === '1') setSetting('fiscal_provider', 'quorvo_php')
  return {
    ok: true as const,
    config,
    certificateConfigured,
    environment: config.environment,
    trainingMode: config.trainingMode,
    fiscalModeRevision: config.fiscalModeRevision,
    modeChanged,
    preferredDocumentType: 'nfce' as const,
  }
}

type Config = ReturnType<typeof normalizeFiscalDefaults>

function storeMode(config: Config, answer: JsonRecord): void {
  // The answer's own prerequisites win under either name; otherwise those of the merged
  // configuration are kept.
  const prerequisites = recordOf(
    firstPresent(answer, 'fiscalModePrerequisites', 'modePrerequisites') ?? config.fiscalModePrerequisites,
  )
  setSettings({
    ...modeSettings(config, config.trainingMode),
    ...issueSettings(config),
    fiscal_mode_updated_at: config.fiscalModeUpdatedAt || firstFilled(answer, 'updatedAt'),
    fiscal_mode_prerequisites: JSON.stringify(prerequisites),
  })
  // Without a plain true or false the earlier readiness stands.
  if (typeof prerequisites.ready === 'boolean') setSetting('fiscal_mode_ready', yesNo(prerequisites.ready))
}

/** Certificate and codes lie in the cloud; here stands only that they do, and by which regime the company is taxed. */
function storeCloudHoldings(answer: JsonRecord): void {
  // The top level of the answer goes before its `config`, and a null there falls through to
  // `config` as well.
  const field = (name: string) => answer[name] ?? recordOf(answer.config)[name]
  const fileName = field('certificateFileName')
  const certificate = field('certificateConfigured')
  // Either field is enough to rewrite all three settings. A file name alone, such as 'loja.pfx',
  // counts as a configured certificate; `certificateConfigured` alone stores an empty name. If
  // both are missing, the three stay as they are.
  if (certificate !== undefined || fileName !== undefined) {
    setSettings({
      fiscal_certificate_cloud_configured: yesNo(fiscalBooleanServer(certificate) || !!fileName),
      fiscal_certificate_cloud_password_configured: yesNo(fiscalBooleanServer(field('certificatePasswordConfigured'))),
      fiscal_certificate_cloud_file_name: fileName ?? '',
    })
  }
  keepRegime(field('crt'))
  const csc = field('cscConfigured')
  // An explicit false is stored as such; only a missing field leaves the setting alone.
  if (csc !== undefined) setSetting('fiscal_csc_cloud_configured', yesNo(fiscalBooleanServer(csc)))
}

function storeSummary(config: Config): void {
  const summary = {
    centralized: true,
    certificateStoredInCloud: true,
    certificateConfigured: getSetting('fiscal_certificate_cloud_configured') === '1',
    certificateFileName: getSetting('fiscal_certificate_cloud_file_name'),
    environment: config.environment,
    trainingMode: config.trainingMode,
    fiscalMode: config.fiscalMode,
    fiscalModeRevision: config.fiscalModeRevision,
    fiscalModeUpdatedAt: config.fiscalModeUpdatedAt,
    state: config.state || (storedRecord(getSetting('fiscal_config_cloud_summary')).state ?? ''),
    preferredDocumentType: 'nfce',
    nfceSeries: config.nfceSeries ?? '1',
    nfeSeries: config.nfeSeries ?? '0',
  }
  setSettings({ fiscal_config_cloud_synced_at: now(), fiscal_config_cloud_summary: JSON.stringify(summary) })
}

/** The mode is stored by now: what follows fails alone. */
function tellModeChange(config: Config, before: { training: boolean; revision: number }): void {
  const { trainingMode, environment, fiscalModeRevision } = config
  // Held as functions so that each runs inside its own try below: if the audit fails, the windows
  // still get the push and the data event.
  const steps = [
    () =>
      audit(state.currentOperator?.id, 'fiscal.training_mode_applied', {
        previousTrainingMode: before.training,
        trainingMode,
        environment,
        previousRevision: before.revision,
        revision: fiscalModeRevision,
        source: 'cloud',
        global: true,
      }),
    () => push('fiscal:training-mode-updated', deviceFiscalEnvironmentStatus()),
    () =>
      emitSyncedDataUpdated({
        source: 'fiscal-training-mode',
        trainingMode,
        environment,
        fiscalModeRevision,
        scopes: ['fiscal', 'fiscal-mode'],
      }),
  ]
  for (const step of steps) {
    try {
      step()
    } catch (error) {
      appendRuntimeLog(`Modo fiscal gravado, aviso não enviado: ${messageOf(error)}`)
    }
  }
}
