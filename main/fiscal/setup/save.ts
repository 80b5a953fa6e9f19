/*
 * Sends one page of the fiscal set-up to the cloud and copies it into this computer's settings
 * only after the cloud has confirmed it. The page is validated, a certificate in it is opened
 * locally, the rest is posted, and the answer is compared with what was sent; local writes come
 * last, so that a failure before them leaves this computer unchanged. The company is noted at the
 * start and compared after each wait, because a switch in between would store one company's data
 * under another. A module-wide flag admits one save at a time through saveFiscalConfig.
 */
import { type Fields, textOf } from '../../../common/fields'
import type { FiscalConfiguration } from '../../../common/fiscal/configuration'
import { fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { normalizeFiscalPayloadZipCodes } from '../../../common/fiscal/postcodes'
import { type FiscalPage, scope, validate } from '../../../common/fiscal/sections'
import { isRecord, type JsonRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import type { CloudRecord } from '../../server/request'
import { isCertificateFileName, saveLocalCertificateBackup } from '../certificate/backup'
import { certificateTooLarge, largestCertificate } from '../certificate/choose'
import { type PfxCheck, validateLocalPfx } from '../certificate/pfx'
import { mergeLocalCertificateSummary, saveLocalCertificateSummary } from '../certificate/summary'
import { changeCloudSetUp, configurationOf, overLocalConfig, readCloudFiscalConfiguration } from './cloud-config'
import { inOwnMode } from './local-config'
import { keepRegime, persistFiscalLocalConfiguration } from './store-config'
import { withoutSecrets } from './without-secrets'

/**
 * There is no shape for failure: an unconfirmed save throws, so confirmed can be the literal true.
 */
type FiscalConfigSaveResult = {
  ok: true
  config: FiscalConfiguration
  confirmed: true
  saveScope: FiscalPage
  confirmation: { selected: 'nfce'; checkedAt: string }
  localCertificateValidation: PfxCheck | null
  automaticStatus: null
}

/**
 * Shared by all callers in this process. It is set before the first await, so that two calls in
 * the same tick can't both get in.
 */
let saving = false

/** Stores one page of the set-up. A second click while the first one is under way changes nothing. */
export async function saveFiscalConfig(page: Fields = {}): Promise<FiscalConfigSaveResult> {
  if (saving) throw new Error('Já existe um salvamento fiscal em andamento. Aguarde a confirmação antes de reenviar.')
  saving = true
  try {
    // The inner result still holds the codes just sent, which is why it passes the filter before
    // it leaves.
    return withoutSecrets(mergeLocalCertificateSummary(await saveFiscalConfigAndConfirm(page)))
  } finally {
    // Released after errors too; otherwise one failed save would block all later ones until a
    // restart.
    saving = false
  }
}

/** The cloud keeps the set-up; this computer follows once the cloud has confirmed what it was sent. */
export async function saveFiscalConfigAndConfirm(page: Fields): Promise<FiscalConfigSaveResult> {
  const company = tenantRequestContext()
  const saveScope = scope(page.saveScope)
  const sent = normalizeFiscalPayloadZipCodes(validate(page, saveScope))
  // A page without certificate content skips the check, and the null is passed on to the caller.
  const localCertificateValidation = sent.certificateBase64 ? await checkCertificate(sent) : null
  assertTenantRequestContext(company)

  const answer = await confirmation(sent)
  assertTenantRequestContext(company)
  const confirmed = configurationOf(answer)
  // This throws, so it has to stay above the local writes. It looks at the bare answer, before
  // local values could hide a gap in it.
  refuseUnconfirmed(sent, confirmed)

  if (sent.certificateBase64) saveLocalCertificateBackup(sent)
  if (localCertificateValidation?.certificate) saveLocalCertificateSummary(localCertificateValidation.certificate)
  // The cloud gives no code back: without the new one here, receipts would go on with the old one.
  const codes = Object.fromEntries(codeFields.filter(field => sent[field]).map(field => [field, sent[field]]))
  // The order decides who wins: local values fill what the cloud leaves out, the new codes lie
  // over its answer, and this computer's own mode is put on last.
  const config = inOwnMode(overLocalConfig({ ...confirmed, ...codes }))
  // With ready false both readiness marks go to '0', even if they were '1' before; the changed
  // set-up has to be judged anew.
  persistFiscalLocalConfiguration(config, {
    ready: false,
    message: 'Configuração salva. A prontidão para emissão será conferida separadamente.',
  })
  // The regime is taken from the cloud's answer and not from the merged configuration, so an
  // answer that is silent about it changes nothing.
  keepRegime(confirmed.crt)
  return {
    ok: true,
    config,
    confirmed: true,
    saveScope,
    confirmation: { selected: 'nfce', checkedAt: now() },
    localCertificateValidation,
    automaticStatus: null,
  }
}

const codeFields = ['cscProduction', 'cscHomologation']

async function checkCertificate(sent: JsonRecord): Promise<PfxCheck> {
  if (!isCertificateFileName(sent.certificateFileName))
    throw new Error('Arquivo de certificado inválido. Selecione um PFX ou P12.')
  const content = textOf(sent.certificateBase64)
  // The size is worked out from the text's length before anything is decoded.
  if (Buffer.byteLength(content, 'base64') > largestCertificate) throw new Error(certificateTooLarge)
  return validateLocalPfx(content, sent.certificatePassword)
}

/** What the cloud says it has stored; a cloud that only says "ok" is asked again. */
async function confirmation(sent: JsonRecord): Promise<CloudRecord> {
  const company = tenantRequestContext()
  const answer = await changeCloudSetUp('/api/fiscal/config', sent, 25_000)
  // An object under config is enough here; whether it confirms each field is judged by the caller.
  if (isRecord(answer.config)) return answer
  // The second request must not ask about a company that was switched to during the first.
  assertTenantRequestContext(company)
  // An answer from before the write would confirm nothing, so a fresh one is demanded.
  const stored = await readCloudFiscalConfiguration({ fresh: true, requireFresh: true, timeout: 12_000 })
  if (isRecord(stored.config)) return stored
  throw new Error('O Cloud não confirmou os dados salvos. Atualize a Central Fiscal antes de reenviar.')
}

/**
 * Pairs each secret that can be sent with the mark by which the cloud says it holds it, since the
 * secret itself doesn't come back.
 */
function refuseUnconfirmed(sent: JsonRecord, confirmed: Fields): void {
  const checks: [field: string, mark: string, missing: string][] = [
    ['certificateBase64', 'certificateConfigured', 'certificado A1 não confirmado pelo cofre'],
    ['certificatePassword', 'certificatePasswordConfigured', 'senha do A1 não confirmada pelo cofre'],
    ['cscProduction', 'cscProductionConfigured', 'CSC enviado não confirmado'],
    ['cscHomologation', 'cscHomologationConfigured', 'CSC enviado não confirmado'],
  ]
  // Only what was sent needs a mark. A page with certificate and password that is answered by
  // certificateConfigured alone fails on the password.
  const missing = checks.filter(([field, mark]) => sent[field] && !fiscalBooleanServer(confirmed[mark]))
  if (missing.length)
    throw new Error(
      `O Cloud recebeu os dados, mas não confirmou a gravação: ${missing.map(([, , text]) => text).join('; ')}.`,
    )
}
