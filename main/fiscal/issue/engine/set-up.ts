/*
 * Brings together which emitter is in force, its configuration, its status and the mode, and
 * decides from them whether a note may be issued. issuingSetUp settles the provider first, then
 * reads the cloud's answers side by side, has the certificate and the issuer's readiness looked
 * after, and lays the device's environment over the result. assertEmitterReady takes that result
 * and throws with the reasons against it. The tenant context is checked after the awaits, so that
 * answers fetched for one company are not used for another.
 */
import type { Fields } from '../../../../common/fields'
import { normalizeFiscalDefaults } from '../../../../common/fiscal/configuration'
import { firstFilled, fiscalBooleanServer, fiscalEnvironmentCredentials } from '../../../../common/fiscal/credentials'
import { firstPresent, isTruthySetting } from '../../../../common/fiscal/mode'
import { complaintText } from '../../../../common/fiscal/status'
import { recordOf } from '../../../../common/json'
import { Failure, messageOf } from '../../../frame/failure'
import { getSetting, setSetting } from '../../../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext } from '../../../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../../../server/request'
import { ensureCloudCertificateFromProtectedBackup } from '../../certificate/restore'
import { applyDeviceFiscalEnvironment } from '../../mode/environment'
import { pullGlobalFiscalModeInBackground } from '../../mode/pull'
import { deviceFiscalConfiguration } from '../../mode/status'
import { refreshIssuerReadiness } from '../../readiness/issuer'
import { fiscalSettings } from '../../settings'
import { configurationOf, readStatedSetUp } from '../../setup/cloud-config'
import { localNfseConfig } from '../../setup/local-config'
import { fiscalStatusErrorIsNfseOnly } from '../../texts'
import type { DeviceFiscalConfiguration } from '../../types'
import { setUpUnread } from '../waits'

/* By which set-up a note is issued now, and whether the emitter is ready for it. */

const usualAge = { config: 60_000, others: 45_000 }
/**
 * A stored provider counts only if it is one of these; with another value the cloud is asked
 * instead.
 */
const providers = ['auto', 'quorvo_php', 'webhook']

/** What the cloud says of the set-up, laid over what this computer knows of it. */
const laidOverLocal = (answer: unknown) => normalizeFiscalDefaults({ ...localNfseConfig(), ...configurationOf(answer) })

/**
 * No retry here: a failed read goes to the caller at once. With fresh the cache is passed over,
 * otherwise an answer up to 45 seconds old will do.
 */
const readStatus = (fresh: boolean): Promise<CloudRecord> =>
  serverRequest('/api/fiscal/status', {
    timeout: 20_000,
    retries: 0,
    priority: 'interactive',
    cacheTtl: fresh ? 0 : usualAge.others,
  })

/**
 * Both or neither: if one read fails the pair fails, and unread gives either failure the same
 * form.
 */
const readBoth = (configurationAnew: boolean, statusAnew: boolean) =>
  Promise.all([readStatedSetUp({ fresh: configurationAnew }), readStatus(statusAnew)]).catch(unread)

/**
 * Returning never lets the catch handlers keep the type of the successful answer. The setUpUnread
 * mark tells a set-up that could not be read from one that was read and found wanting.
 */
function unread(error: unknown): never {
  throw new Failure(
    setUpUnread,
    `Emissão bloqueada: não foi possível carregar a configuração fiscal do servidor. ${messageOf(error) || 'Cloud indisponível.'}`,
  )
}

/** Who issues for this company. One that was never told finds out by itself that the cloud does. */
async function providerInForce(context: TenantRequestContext): Promise<string> {
  const { provider } = fiscalSettings()
  if (providers.includes(provider)) return provider
  if (getSetting('auth_token')) {
    const answer = await readStatedSetUp({ timeout: 30_000 }).catch(unread)
    assertTenantRequestContext(context)
    const config = laidOverLocal(answer)
    // Either sign is enough: a certificate in the cloud or issuing switched on there.
    if (fiscalBooleanServer(config.certificateConfigured) || fiscalBooleanServer(config.enabled)) {
      // Written only after the tenant check above, or the finding for one company could end up in
      // the settings of another.
      setSetting('fiscal_provider', 'quorvo_php')
      return 'quorvo_php'
    }
  }
  // Reached without a token, or when the cloud states neither a certificate nor issuing switched
  // on.
  throw new Error(
    'Venda salva, mas o emissor fiscal ainda não está habilitado. Confirme o motor fiscal do Cloud/VPS ou o fallback externo configurado.',
  )
}

type SetUp = { provider: string; config: DeviceFiscalConfiguration; status: Fields }

/** Set-up, state of the emitter and mode, as the cloud has them now. Without them nothing is issued. */
export async function issuingSetUp(context: TenantRequestContext, fresh: boolean): Promise<SetUp> {
  const provider = await providerInForce(context)
  // Nobody answers for an emitter beside the cloud's: it never counts as ready.
  if (provider === 'webhook') return { provider, config: deviceFiscalConfiguration(), status: {} }
  // fresh concerns the configuration alone; the status may come from the cache in either case.
  const [both, mode] = await Promise.all([
    readBoth(fresh, false),
    pullGlobalFiscalModeInBackground({ priority: 'interactive', cacheTtl: usualAge.others }),
  ])
  assertTenantRequestContext(context)
  let [answer, status] = both

  // A restore makes the answers in hand out of date, so both are read again past the cache before
  // anything is judged by them.
  if (await ensureCloudCertificateFromProtectedBackup(whole(answer, status)))
    [answer, status] = await readBoth(true, true)
  assertTenantRequestContext(context)

  // False when the mode says nothing of training; spreading false adds nothing, so the
  // configuration keeps its own values. A revision of '5' becomes 5, a missing or negative one 0.
  const stated = 'trainingMode' in mode && {
    trainingMode: mode.trainingMode === true,
    fiscalModeRevision: Math.max(0, Number(mode.revision) || 0),
    fiscalModeUpdatedAt: mode.updatedAt,
    fiscalModePrerequisites: recordOf(mode.prerequisites),
  }
  const current = await refreshIssuerReadiness({
    config: normalizeFiscalDefaults({ ...laidOverLocal(answer), ...stated }),
    status,
    // The same stated mode is laid over the newer configuration too, or a second read would lose
    // it.
    fetchFresh: async () => {
      const [config, latest] = await readBoth(true, true)
      return { config: normalizeFiscalDefaults({ ...laidOverLocal(config), ...stated }), status: latest }
    },
  })
  assertTenantRequestContext(context)
  return { provider, config: applyDeviceFiscalEnvironment(current.config), status: current.status }
}

/** Both answers as one, as whoever looks after the certificate reads them. */
function whole(answer: CloudRecord, status: CloudRecord): Fields {
  const config = configurationOf(answer)
  // The search goes on only at null or undefined, so a false found earlier is not overruled by the
  // status.
  const certificateConfigured =
    firstPresent(answer, 'certificateConfigured') ??
    firstPresent(config, 'certificateConfigured') ??
    status.certificateConfigured
  return { ...status, config, certificateConfigured }
}

/** The complaints that concern a note of goods. */
const relevantFiscalStatusErrors = (errors: unknown): string[] =>
  [errors]
    .flat()
    .map(complaintText)
    .filter(text => text && !fiscalStatusErrorIsNfseOnly(text))

/**
 * Gathers every reason before throwing, so that all can be mended in one go. The Set drops
 * repeats: 'IE irregular' reported once as an object and once as a string appears once.
 */
export function assertEmitterReady({ config, status }: SetUp): void {
  const checks = recordOf(status.checks)
  const certificate = recordOf(status.certificate)
  const { configured, cscId } = fiscalEnvironmentCredentials(config, config.environment)
  const reasons = [
    !isTruthySetting(checks.composer) && 'biblioteca NFePHP não confirmada pelo diagnóstico',
    !isTruthySetting(checks.certificate) &&
      (firstFilled(certificate, 'message', 'error') || 'certificado A1 inválido ou não confirmado'),
    ...relevantFiscalStatusErrors(status.errors),
    !(configured && cscId) && 'CSC/Token NFC-e ou ID CSC de produção não configurado',
  ].filter(Boolean)
  if (reasons.length) throw new Error(`Emissão em produção bloqueada: ${[...new Set(reasons)].join('; ')}.`)
}
