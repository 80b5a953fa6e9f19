/*
 * Adapts a fiscal answer for a computer in the terminal role and hands it back untouched in any
 * other role. It marks the answer as read-only and, if the certificate is known to be configured,
 * corrects the checks, errors and certificate details to agree with that.
 */
import { textOf } from '../../../common/fields'
import { fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { complaintText } from '../../../common/fiscal/status'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'
import { deviceRoleState } from '../../computer/role'
import { getSetting } from '../../frame/settings'

/**
 * Accepts the words with or without the tilde, and the s flag lets a complaint run over several
 * lines.
 */
const missingCertificate = /certificado\s+A1.*(n[ãa]o\s+configurado|ausente)/is

/**
 * A fiscal answer as a terminal shows it: the Host edits the set-up, and the certificate lies with the cloud, so that
 * nobody looks for it here.
 */
export function decorateCentralFiscalResponse<Answer extends JsonRecord>(answer: Answer): Answer {
  const deviceRole = deviceRoleState()
  if (deviceRole.role !== 'terminal') return answer
  const config = isRecord(answer.config) ? answer.config : null
  const certificate = recordOf(answer.certificate)
  // One yes is enough. Within the answer, a false in config is final and keeps the outer field
  // from being asked.
  const certificateConfigured =
    getSetting('fiscal_certificate_cloud_configured') === '1' ||
    fiscalBooleanServer(config?.certificateConfigured ?? answer.certificateConfigured) ||
    fiscalBooleanServer(certificate.configured)
  const readOnly = { centralized: true, centralizedReadOnly: true, readOnly: true }
  // Later spreads replace earlier fields, so the corrections must follow the answer. Without a
  // configured certificate its complaints stay in place.
  return {
    ...answer,
    ...readOnly,
    deviceRole,
    ...(config && { config: { ...config, ...readOnly, certificateConfigured } }),
    ...(certificateConfigured && {
      checks: { ...recordOf(answer.checks), certificate: true },
      ...(Array.isArray(answer.errors) && {
        errors: answer.errors.filter(error => !missingCertificate.test(complaintText(error))),
      }),
      certificate: {
        ...certificate,
        configured: true,
        centralized: true,
        fileName:
          textOf(certificate.fileName) ||
          getSetting('fiscal_certificate_cloud_file_name') ||
          'Certificado A1 protegido na Central Fiscal',
      },
    }),
  }
}
