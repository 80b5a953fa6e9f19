import { isWithin } from '../../../common/dates'
import type { Fields } from '../../../common/fields'
import { normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { select } from '../../../common/fiscal/sections'
import { complaintText } from '../../../common/fiscal/status'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'
import { deviceRoleState } from '../../computer/role'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { changeCloudSetUp, configurationOf, readStatedSetUp } from '../setup/cloud-config'
import { localNfseConfig } from '../setup/local-config'
import { fiscalErrorIsTransient } from '../texts'
import { readLocalCertificateBackup } from './backup'

const pauseMs = 10 * 60_000

const aboutCertificate = /certificado\s+A1.*(inv[áa]lido|inacess[íi]vel|n[ãa]o\s+configurado|ausente|senha)/is

function lacksCertificate(answer: JsonRecord, config: Fields): boolean {
  const configured =
    fiscalBooleanServer(config.certificateConfigured ?? answer.certificateConfigured) ||
    fiscalBooleanServer(recordOf(answer.certificate).configured)
  // A cloud that is slow or busy says nothing about the certificate.
  const said = [answer.warning, answer.errors]
    .flat()
    .map(complaintText)
    .filter(text => !fiscalErrorIsTransient(text))
  return !configured || aboutCertificate.test(said.join(' '))
}

/**
 * Sends the kept certificate to the cloud again when an answer of the cloud says that it lacks one or cannot use it. True
 * when it did: whoever gave the answer asks for a new one then. A terminal's copy may be older than the Host's: only the
 * Host sends.
 */
export async function ensureCloudCertificateFromProtectedBackup(given: unknown): Promise<boolean> {
  const answer = recordOf(given)
  if (!deviceRoleState().isHost || answer.stale || !lacksCertificate(answer, configurationOf(answer))) return false
  if (isWithin(Date.parse(getSetting('fiscal_certificate_backup_restore_attempt_at')), pauseMs)) return false
  const backup = readLocalCertificateBackup()
  if (!backup) return false
  const company = tenantRequestContext()
  // Stored before the first wait: callers that come meanwhile, or after a failure, leave it at this attempt.
  setSetting('fiscal_certificate_backup_restore_attempt_at', now())

  const config = isRecord(answer.config) ? answer.config : await storedInCloud()
  assertTenantRequestContext(company)
  if (!config || !lacksCertificate(answer, config)) return false

  const whole = {
    ...withoutWhatTheCloudCounts(config),
    certificateBase64: backup.contentBase64,
    certificateFileName: backup.fileName,
    certificatePassword: backup.password,
    allowEmptyCertificatePassword: backup.allowEmptyCertificatePassword,
    enabled: '1',
    fiscalEnabled: '1',
  }
  await changeCloudSetUp('/api/fiscal/config', whole, 35_000)
  assertTenantRequestContext(company)
  setSettings({
    fiscal_certificate_cloud_configured: '1',
    fiscal_certificate_cloud_password_configured: '1',
    fiscal_certificate_cloud_file_name: backup.fileName,
    fiscal_certificate_backup_restored_at: now(),
  })
  appendRuntimeLog('Certificado A1 restaurado automaticamente do backup local protegido após a atualização.')
  return true
}

/** An answer without the set-up says nothing about it. Without one that has it nothing is sent: defaults would replace it. */
async function storedInCloud(): Promise<Fields | null> {
  try {
    return configurationOf(await readStatedSetUp({ fresh: true, requireFresh: true }))
  } catch {
    // The cloud does not say it; the next attempt comes in ten minutes.
    return null
  }
}

/**
 * The set-up as far as anybody has stated it: a mere default would replace what the cloud has. Neither the next number,
 * which goes on meanwhile, nor codes that the cloud has anyway.
 */
function withoutWhatTheCloudCounts(config: Fields): JsonRecord {
  const stated = { ...localNfseConfig(), ...config }
  const all = Object.entries(select(normalizeFiscalDefaults(stated), 'all'))
  const { nfceSeries: _, nfceNumber: __, ...whole } = Object.fromEntries(all.filter(([name]) => name in stated))
  for (const environment of ['Production', 'Homologation'])
    if (fiscalBooleanServer(config[`csc${environment}Configured`])) delete whole[`csc${environment}`]
  return whole
}
