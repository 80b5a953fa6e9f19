/*
 * Remembers in one setting what was read from the certificate last stored at this computer, and
 * lays that summary over the certificate in a cloud answer. Merging reads the setting afresh on
 * each call and builds a new answer, leaving the one it got unchanged. Without a stored
 * subjectCnpj the answer comes back as it was.
 */
import { textOf } from '../../../common/fields'
import { isRecord, type JsonRecord, recordOf, storedRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import type { CertificateHolderInfo } from './holder'

type Summary = CertificateHolderInfo & { savedAt: string }

/** The holder of the certificate that was last stored from this computer. */
function readLocalCertificateSummary(): Summary | null {
  const summary = storedRecord<Summary>(getSetting('fiscal_certificate_local_summary'))
  return summary.subjectCnpj ? (summary as Summary) : null
}

export function saveLocalCertificateSummary(holder: CertificateHolderInfo): void {
  if (holder.subjectCnpj)
    setSetting('fiscal_certificate_local_summary', JSON.stringify({ ...holder, savedAt: now() } satisfies Summary))
}

/** An answer of the cloud whose certificate also says what this computer read in the file itself. */
export function mergeLocalCertificateSummary<Answer>(answer: Answer): Answer {
  const summary = readLocalCertificateSummary()
  if (!summary || !isRecord(answer)) return answer
  // Spread order decides: the local summary comes after the cloud's fields and wins over them. The
  // cloud's own number survives as serverSubjectCnpj, taken from its subjectCnpj or else its
  // document.
  const certificateOf = (record: JsonRecord) => {
    const cloud = recordOf(record.certificate)
    return {
      ...cloud,
      serverSubjectCnpj: textOf(cloud.subjectCnpj) || textOf(cloud.document),
      ...summary,
      document: summary.subjectCnpj,
      subjectCnpjSource: summary.subjectCnpjSource || 'certificado local com chave privada',
      localVerified: true,
    }
  }
  const { status } = answer
  return {
    ...answer,
    certificate: certificateOf(answer),
    ...(isRecord(status) && { status: { ...status, certificate: certificateOf(status) } }),
  }
}
