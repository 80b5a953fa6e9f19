import { textOf } from '../../../common/fields'
import { paysFormerKey } from '../../payments/manual-pix'
import { hasLiveCharge } from '../live-charge'
import { chargeAddress, ended, isPaidStatus, legacyId, statusOf } from '../tracking/charge-status'
import { consultCharge } from '../tracking/consult'
import { recoverBoleto504 } from '../tracking/recover'
import { settleCreditBookletPayment } from '../tracking/settle'
import { chargeTypeOf } from './provider'
import type { BookletInstallment, ChargeResult, ChargeType } from './types'

type Wanted = { chargeType: ChargeType; cents: number; force: boolean; guard: () => void }

/**
 * What an installment has already, where that answers the request: money is asked for once. Null when a charge can be made,
 * because there is none or nobody can pay it any more.
 */
export async function standingCharge(
  installment: BookletInstallment,
  { chargeType, cents, force, guard }: Wanted,
): Promise<ChargeResult | null> {
  const slip = legacyId(installment)
  if (slip && chargeType === 'boleto' && !force) return recoveredSlip(installment)

  const live = hasLiveCharge(installment)
  const sameKind = !slip && chargeTypeOf(installment.booklet_payment_kind) === chargeType
  const known = textOf(installment.booklet_payment_id)
  const atProvider = slip !== '' || (known !== '' && !known.startsWith('MANUAL-'))
  if (atProvider && (force || (live && !sameKind))) return (await isOver(installment, guard)) ? null : paid(installment)
  if (force || !sameKind) return null
  return kept(installment, cents, live)
}

const paid = ({ id }: BookletInstallment): ChargeResult => ({ installmentId: id, skipped: true, status: 'paid' })

export async function recoveredSlip(installment: BookletInstallment): Promise<ChargeResult> {
  const { settlement, ok, reused, status, warning, ...answer } = await recoverBoleto504(installment)
  if (settlement && settlement.reason !== 'duplicate') return paid(installment)
  return {
    installmentId: installment.id,
    ok,
    reused,
    provider: textOf(installment.booklet_payment_provider),
    chargeType: 'boleto',
    paymentId: legacyId(installment),
    status,
    paymentUrl: chargeAddress(answer),
    boletoLine: textOf(answer.boletoLine),
    warning,
  }
}

/** Asks the provider whether an earlier charge has ended. False when it was paid, which is booked now. */
async function isOver(installment: BookletInstallment, guard: () => void): Promise<boolean> {
  const answer = await consultCharge(installment)
  guard()
  const status = statusOf(answer)
  // A payment whose receipt was taken back is over: the installment is owed again.
  if (isPaidStatus(status)) return settleCreditBookletPayment(installment.id, answer).reason === 'duplicate'
  if (!ended(status))
    throw new Error(
      'A cobrança anterior ainda pode receber pagamento. Consulte ou cancele no provedor antes de substituir.',
    )
  return true
}

/** A code that is there already, unless another one can take its place: the old one would be paid in vain. */
function kept(installment: BookletInstallment, cents: number, live: boolean): ChargeResult | null {
  const { booklet_pix_payload, booklet_pix_qr_data_url, booklet_charge_amount_cents, booklet_expires_at } = installment
  const status = textOf(installment.booklet_payment_status).toLowerCase()
  if (!textOf(booklet_pix_payload) && !textOf(booklet_pix_qr_data_url)) return null
  const reused = { installmentId: installment.id, reused: true }
  const otherAmount = booklet_charge_amount_cents > 0 && booklet_charge_amount_cents !== cents
  // A code on the shop's own key, which may be another one by now.
  if (!live && (status !== 'manual' || otherAmount || paysFormerKey(textOf(booklet_pix_payload)))) return null
  if (booklet_expires_at && Date.parse(booklet_expires_at) <= Date.now())
    return {
      ...reused,
      ok: false,
      status: 'expired',
      warning: 'O QR anterior venceu. Consulte a parcela e renove após conferir a cobrança no banco.',
    }
  if (otherAmount)
    return {
      ...reused,
      ok: false,
      status: 'amount_changed',
      warning:
        'O saldo da parcela mudou. Consulte ou cancele a cobrança anterior antes de gerar o QR com o novo valor.',
    }
  return { ...reused, provider: textOf(installment.booklet_payment_provider), chargeType: 'pix', status }
}
