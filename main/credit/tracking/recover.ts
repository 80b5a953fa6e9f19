import { type Fields, textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { CloudRecord } from '../../server/request'
import { bookletInstallment } from '../booklet/booklet'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'
import { isOwed } from '../open-balance'
import { chargeAddress, ended, isPaidStatus, legacyId, note, statusOf } from './charge-status'
import { consultCharge } from './consult'
import { companyGuard, joined } from './runs'
import { settleCreditBookletPayment } from './settle'
import type { Settlement } from './types'

export type RecoveredSlip = CloudRecord & {
  ok: boolean
  reused: true
  installmentId: number
  status: string
  warning: string
  /** What became of the payment, where the slip is paid. */
  settlement?: Settlement
}

/**
 * Brings what the provider knows of a slip: its document, which may come later than the slip itself, and whether it was
 * paid.
 */
export const recoverBoleto504 = (installment: BookletInstallment, timeout?: number): Promise<RecoveredSlip> =>
  joined(`slip ${installment.id}`, () => recover(installment, timeout))

async function recover(installment: BookletInstallment, timeout?: number): Promise<RecoveredSlip> {
  const guard = companyGuard()
  if (!legacyId(installment)) throw new Error('Identificador do boleto indisponível. Confira a cobrança no provedor.')
  const answer = await consultCharge(installment, timeout)
  guard()
  nameSlip(installment)
  const status = statusOf(answer, 'pending')
  const told = { ...answer, reused: true as const, installmentId: installment.id, status }
  // The transaction that books the payment says that it is paid, and nobody else: what is refused is asked about again.
  if (isPaidStatus(status))
    return { ...told, ok: true, warning: '', settlement: settleCreditBookletPayment(installment.id, answer) }

  const warning = note(answer)
  keep(installment, answer, { status, warning })
  return { ...told, ok: !ended(status), warning }
}

/**
 * Some slips are known by a sentence alone, which gives way to whatever is told of them next. The provider knows this one:
 * its number is written down before that.
 */
function nameSlip({ id }: BookletInstallment): void {
  const current = bookletInstallment(id)
  if (!current || !isOwed(current) || textOf(current.booklet_payment_id)) return
  changeCharge(current, {
    booklet_payment_id: legacyId(current),
    booklet_payment_kind: 'boleto',
    booklet_payment_provider: textOf(current.booklet_payment_provider) || 'mercadopago',
  })
}

function keep(
  installment: BookletInstallment,
  answer: Fields,
  { status, warning }: { status: string; warning: string },
) {
  const cents = Number(answer.amountCents)
  if (!Number.isInteger(cents) || cents <= 0 || cents > toCents(installment.amount))
    throw new Error('O valor do boleto não corresponde à parcela.')
  const address = chargeAddress(answer)
  if (address && !isSafeAddress(address)) throw new Error('Endereço bancário inválido.')
  const current = bookletInstallment(installment.id)
  if (!current || !isOwed(current)) return
  changeCharge(current, {
    booklet_payment_status: status,
    booklet_payment_url: address || current.booklet_payment_url,
    booklet_boleto_line: textOf(answer.boletoLine) || current.booklet_boleto_line,
    booklet_boleto_barcode: textOf(answer.boletoBarcode) || current.booklet_boleto_barcode,
    booklet_admin_note: warning.slice(0, 1000),
  })
}

/** A page that a browser can be sent to without giving anything away. */
export function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, username, password } = new URL(address)
  return protocol === 'https:' && !username && !password
}
