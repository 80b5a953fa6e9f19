/*
 * Brings the cloud's status into one shape and draws from it what the screens need: readiness, the
 * server in use, a running pause and the certificate in words. Normalizing comes first, because
 * isFiscalReady expects the errors as a list and the installed emitter under checks.composer. No
 * state is kept, and the present time is a parameter wherever it counts.
 */
import { documentOf } from '../../../../common/documents'
import { type Fields, textOf } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { firstPresent, isTruthySetting } from '../../../../common/fiscal/mode'
import { complaintText } from '../../../../common/fiscal/status'
import { isRecord, recordOf } from '../../../../common/json'

const alreadyInstalled = /composer install|instalar nfephp|nfephp.*pendente/i

/** What the cloud says of emitter, certificate and tax office, whatever shape its answer has. */
export function normalizeFiscalStatus(answer: unknown): Fields {
  const given = recordOf(answer)
  const status = isRecord(given.status) ? given.status : given
  const checks = recordOf(status.checks)
  // One sign is enough, as the library may be reported as a check, a version or an installed flag.
  const installed =
    isTruthySetting(checks.composer) ||
    isTruthySetting(checks.library) ||
    [status.libraryVersion, recordOf(status.library).installed, recordOf(status.nfephp).installed].some(Boolean)
  const all = [...(Array.isArray(status.errors) ? status.errors : []), status.error].map(complaintText).filter(Boolean)
  // The list and the single error may repeat each other, so equal texts are merged. Advice to
  // install is dropped only once the library is there.
  const errors = [...new Set(all)].filter(text => !(installed && alreadyInstalled.test(text)))
  return { ...status, checks: { ...checks, composer: installed }, errors }
}

const checkOf = (status: Fields, name: string) => isTruthySetting(recordOf(status.checks)[name])
export const errorsOf = (status: Fields): string[] => (Array.isArray(status.errors) ? status.errors : [])

/**
 * An open error outweighs ready; without ready, all three checks must hold.
 */
export const isFiscalReady = (status: Fields): boolean =>
  !errorsOf(status).length &&
  (isTruthySetting(status.ready) || ['composer', 'certificate', 'sefaz'].every(name => checkOf(status, name)))

/** The server through which the documents leave, while it is in use. */
export function activeInfrastructure(status: Fields): Fields | undefined {
  // An empty record counts as absent, so the provider's own entry is looked at next.
  const own = recordOf(status.infrastructure)
  const infrastructure = Object.keys(own).length ? own : recordOf(recordOf(status.provider).infrastructure)
  return isTruthySetting(infrastructure.ready) || infrastructure.mode === 'vps' ? infrastructure : undefined
}

/** The tax office has shut the company out and has not opened again. */
export function activeCooldown(status: Fields, now: number): { until: string } | undefined {
  const until = textOf(recordOf(status.globalBlock).until)
  // An unreadable time parses to NaN, which is greater than nothing, so it makes no pause.
  return Date.parse(until) > now ? { until } : undefined
}

const dayMs = 24 * 60 * 60 * 1000

/** The A1 certificate in words: whether it holds, how long, and whose it is. */
export function certificateOf(status: Fields, config: Fields, now: number) {
  const certificate = recordOf(status.certificate)
  const confirmed = checkOf(status, 'certificate')
  const expiry = firstFilled(certificate, 'expiresAt', 'validTo', 'validUntil')
  const start = firstFilled(certificate, 'validFrom', 'startsAt', 'validSince')
  const stated = firstPresent(certificate, 'daysRemaining')
  // Part days are rounded up: 36 hours left count as 2 days.
  const counted = expiry ? Math.ceil((Date.parse(expiry) - now) / dayMs) : Number.NaN
  // A number of days stated by the cloud goes before the counted one. The empty text is sorted out
  // first, because Number('') would give 0 days.
  const days = stated === undefined || stated === '' ? counted : Number(stated)
  const daysLeft = Number.isNaN(days) ? undefined : days
  const company = documentOf(firstFilled(config, 'document', 'cnpj', 'companyCnpj', 'company_document'))
  const holder = documentOf(firstFilled(certificate, 'subjectCnpj', 'document'))
  // Stays undefined while either number is missing, so an unknown holder is not reported as a
  // wrong one.
  const sameHolder = company && holder ? company === holder : undefined

  // The first case that applies gives the text: without confirmation neither dates nor holder are
  // judged, and the dates go before the holder.
  let text = 'Certificado válido'
  if (!confirmed)
    text =
      (isTruthySetting(certificate.localVerified) && 'Certificado A1 lido localmente; servidor ainda não confirmou') ||
      firstFilled(certificate, 'error', 'message') ||
      // Only the cloud can say that there is none.
      (status.localSnapshot ? '' : 'Não configurado')
  else if (daysLeft !== undefined && daysLeft < 0) text = 'Certificado vencido'
  else if (Date.parse(start) > now) text = 'Certificado ainda não válido'
  else if (sameHolder === false) text = 'Certificado válido, mas pertence a outro CNPJ'
  return { record: certificate, confirmed, text, expiry, start, daysLeft, company, holder, sameHolder }
}
