/*
 * Boils the loosely shaped answer to a fiscal test down to one flat record with a verdict and
 * texts for display. It first picks the nested record that speaks for the tax office, then judges
 * from code, connection and failure marks whether the test passed, and last fills the fields by
 * falling back from one record to the next. Nothing is kept between calls, but queriedAt takes the
 * present time when the answer carries none.
 */
import type { Fields } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { firstPresent, isTruthySetting } from '../../../../common/fiscal/mode'
import { isRecord, recordOf } from '../../../../common/json'
import type { FiscalTestAction } from './request'

export type FiscalTestResult = {
  ok: boolean
  action: FiscalTestAction
  sefazReached?: boolean
  uf?: string
  environment?: string
  service?: string
  cStat?: string
  xMotivo?: string
  queriedAt?: string
  responseTimeMs?: unknown
  certificateValidUntil?: string
  technicalError?: string
  requiredAction?: string
  helpUrl?: string
  error?: string
  message?: string
}

/**
 * A missing value is no refusal: a test without ok or success is judged by its other marks.
 */
const off = (value: unknown) => value !== undefined && value !== null && !isTruthySetting(value)
const accepted = ['100', '104', '107', '150']

/** What the tax office, the emitter or the cloud answered to a test, in one form. */
export function fiscalTestResult(
  answer: Fields,
  { action, form, status }: { action: FiscalTestAction; form: Fields; status: Fields },
): FiscalTestResult {
  const outer = recordOf(answer.status)
  const parts = [answer.result, answer.data, answer.sefaz, outer.sefaz, answer.status]
  // The first record in this order wins, so result goes before data, and the whole status comes
  // last because sefaz may lie inside it. With no nested record the answer stands for itself.
  const part = parts.find(isRecord) ?? answer
  const certificates = [answer.certificate, outer.certificate, status.certificate]
  const certificate = recordOf(certificates.find(isRecord))
  // Beside the answer itself stands how the request to the cloud ended: that is no word of the tax office.
  const ownCode = part === answer ? '' : firstFilled(part, 'code', 'statusCode')
  // { result: { code: 100 } } gives cStat '100', while a bare { statusCode: 503 } leaves it empty.
  const cStat = firstFilled(part, 'cStat', 'cstat') || ownCode || firstFilled(answer, 'cStat')
  const connected = firstPresent(part, 'connected') ?? firstPresent(answer, 'connected') ?? recordOf(outer.checks).sefaz
  const refused =
    [answer, part].some(one => off(one.ok) || off(one.success)) || off(connected) || firstFilled(answer, 'error') !== ''
  // A code decides alone where there is one. Without it a status test needs a positive connected,
  // while a note passes unless ok is off: { ok: true } fails the first and passes the second.
  const sound = cStat ? accepted.includes(cStat) : action === 'status' ? isTruthySetting(connected) : !off(answer.ok)
  // A refusal outweighs an accepted code, so '107' beside an error text is still a failed test.
  const ok = sound && !refused
  const errors = Array.isArray(outer.errors) ? outer.errors.filter(error => typeof error === 'string') : []
  const first = (...names: string[]) =>
    firstFilled(part, ...names) || firstFilled(answer, ...names) || firstFilled(outer, ...names)
  return {
    ok,
    action,
    sefazReached: isTruthySetting(answer.sefazReached) || isTruthySetting(answer.transportOk) || cStat !== '',
    uf: first('uf') || firstFilled(form, 'state'),
    environment: first('environment') || firstFilled(form, 'environment') || 'homologation',
    service:
      first('service') ||
      (action === 'issue_test' ? 'Autorização de documento de homologação' : 'Status do serviço SEFAZ'),
    cStat,
    xMotivo:
      firstFilled(part, 'xMotivo', 'xmotivo') ||
      firstFilled(answer, 'xMotivo') ||
      firstFilled(part, 'reason', 'message') ||
      firstFilled(answer, 'message', 'error') ||
      (ok ? 'Consulta concluída' : 'Teste de conexão não confirmado'),
    queriedAt: firstFilled(part, 'queriedAt') || firstFilled(answer, 'queriedAt') || new Date().toISOString(),
    responseTimeMs:
      firstPresent(part, 'responseTimeMs', 'elapsedMs', 'durationMs') ??
      firstPresent(answer, 'responseTimeMs', 'elapsedMs', 'durationMs') ??
      '',
    certificateValidUntil: firstFilled(certificate, 'expiresAt', 'validTo', 'validUntil'),
    technicalError:
      firstFilled(answer, 'technicalError', 'errorTechnical', 'error') ||
      firstFilled(part, 'technicalError') ||
      errors.join(' | '),
    requiredAction: firstFilled(answer, 'requiredAction') || firstFilled(part, 'requiredAction'),
    helpUrl: firstFilled(answer, 'helpUrl') || firstFilled(part, 'helpUrl'),
    error: firstFilled(answer, 'error'),
    message: firstFilled(answer, 'message'),
  }
}
