/*
 * Sends one status request for an installment's charge and passes the answer on only once its id,
 * kind and reference fit; it writes nothing itself.
 */
import { textOf } from '../../../common/fields'
import { type CloudRecord, serverRequest } from '../../server/request'
import type { BookletInstallment } from '../booklet/types'
import { chargeId, legacyId } from './charge-status'

/**
 * Asks the provider how the charge of an installment stands. An answer about another charge is none. Who gives a limit has
 * somebody waiting.
 */
export async function consultCharge(installment: BookletInstallment, timeout?: number): Promise<CloudRecord> {
  // Empty for a Pix code, so this value also picks the charge type, the default wait (20 or 14
  // seconds) and how strict the checks below are.
  const slip = legacyId(installment)
  const paymentId = slip || textOf(installment.booklet_payment_id)
  const externalReference = textOf(installment.booklet_external_reference)
  const answer = await serverRequest('/api/pix/status', {
    method: 'POST',
    body: { paymentId, chargeType: slip ? 'boleto' : 'pix', externalReference },
    timeout: timeout ?? (slip ? 20_000 : 14_000),
    retries: 0,
    priority: timeout ? 'realtime' : 'background',
  })
  if (chargeId(answer) !== paymentId || (slip && answer.paymentKind !== 'boleto'))
    throw new Error(
      slip
        ? 'A consulta não confirmou a identidade do boleto. A parcela permanece inalterada.'
        : 'O pagamento retornado pelo banco não corresponde à parcela.',
    )
  const answered = textOf(answer.externalReference)
  // A slip's answer must repeat the stored reference. A Pix answer may leave it out, but a
  // different one is refused; without a stored reference nothing is compared.
  if (externalReference && answered !== externalReference && (slip || answered))
    throw new Error(
      slip
        ? 'A referência do boleto não corresponde à parcela.'
        : 'A referência retornada pelo provedor não corresponde à parcela.',
    )
  return answer
}
