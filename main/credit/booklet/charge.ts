import { daysFromTo } from '../../../common/dates'
import { chargeOf } from '../../../common/finance/charge'
import { toCents } from '../../../common/money'
import { businessDate } from '../../frame/clock'
import type { ManualPixConfig } from '../../payments/manual-pix'
import { creditBookletManualPixConfig } from '../../payments/providers/pix-choice'
import { isOwed, openBalance } from '../open-balance'
import { assertOwnDebts } from '../owner/owner'
import { ended, isPaidStatus, note } from '../tracking/charge-status'
import { companyGuard, joined } from '../tracking/runs'
import { settleCreditBookletPayment } from '../tracking/settle'
import { askProvider, type ChargeOrder, type ProviderCharge, readCharge } from './ask-provider'
import { bookletInstallment, creditBookletRow } from './booklet'
import { endCharge, isOutdated } from './outdated'
import { chargeByOwnKey } from './own-key'
import { chargeReference, chargeTypeOf, collectorOf } from './provider'
import { recoveredSlip, standingCharge } from './standing-charge'
import { storeCharge } from './store-charge'
import type { BookletInstallment, ChargeResult } from './types'

export type ChargeRequest = {
  creditSaleId: number
  installmentId: number
  /** Left out or "auto": as the till takes PIX. */
  provider?: string
  /** The booklet's own where it is left out. */
  chargeType?: string
  /** Replaces a charge that has ended at its provider. */
  force?: boolean
  /** For a booklet of many pages, which asks for the shop's key once. */
  manualPix?: () => Promise<ManualPixConfig>
}

/**
 * Makes the charge with which a customer pays one installment from home, or finds the one that is there. Whoever asks for
 * the same installment meanwhile gets the same charge.
 */
export const createCreditBookletCharge = (request: ChargeRequest): Promise<ChargeResult> =>
  joined(`charge ${request.creditSaleId} ${request.installmentId}`, () => charge(request))

/** Providers issue slips up to this many days before they fall due. */
export const slipWindowDays = 29

async function charge(asked: ChargeRequest): Promise<ChargeResult> {
  const { creditSaleId, installmentId, provider = 'auto', force = false, ...request } = asked
  const guard = companyGuard()
  const booklet = creditBookletRow(creditSaleId)
  const installment = bookletInstallment(installmentId)
  if (installment?.credit_sale_id !== booklet.id || installment.status === 'cancelled')
    throw new Error('Parcela não encontrada ou cancelada. Atualize o carnê antes de emitir.')
  assertOwnDebts(booklet.id)
  const cents = toCents(openBalance(installment))
  if (!cents || installment.status === 'paid') return { installmentId, skipped: true, status: 'paid' }

  const chargeType = chargeTypeOf(request.chargeType || booklet.booklet_charge_type)
  const standing = await standingCharge(installment, { chargeType, cents, force, guard })
  if (standing) return standing
  // A provider that was asked took its time, and the customer may stand at another till.
  const current = bookletInstallment(installmentId)
  if (!current || !isOwed(current) || toCents(openBalance(current)) !== cents)
    throw new Error('A parcela mudou enquanto o provedor respondia. Atualize e tente novamente.')

  const reference = chargeReference(booklet, installment, chargeType, force || isOver(installment))
  const collector = collectorOf(provider, chargeType)
  const order: ChargeOrder = { booklet, installment, chargeType, cents, reference, collector }
  if (collector === 'mercadopago' && chargeType === 'boleto' && isEarly(installment.due_date)) return schedule(order)
  if (collector !== 'manual') {
    const made = await chargeAtProvider(order, guard)
    // Somebody may have let go of the installment, or changed it, while its provider was asked.
    const after = bookletInstallment(installmentId)
    if (!after || !isOutdated(after)) return made
    await endCharge(after, guard)
    return charge(asked)
  }

  const config = await (request.manualPix ?? creditBookletManualPixConfig)()
  guard()
  if (!config.configured)
    return uncharged(order, {
      status: 'pix_unconfigured',
      note: 'Configure uma chave Pix manual.',
      warning: 'Chave Pix manual não configurada.',
    })
  return stored(order, chargeByOwnKey(order, config))
}

/** A charge of its own is to take its place: under the same name, the provider would find the old one. */
const isOver = (installment: BookletInstallment): boolean => ['paid', 'ended'].includes(chargeOf(installment).is)

const isEarly = (dueDate: string): boolean => daysFromTo(businessDate(), dueDate) > slipWindowDays

function schedule(order: ChargeOrder): ChargeResult {
  const note = `Boleto programado para emissão em até ${slipWindowDays} dias do vencimento.`
  return { ...uncharged(order, { status: 'scheduled', note, warning: '' }), ok: true, scheduled: true }
}

/** There is nothing to pay with, and why. The next try goes on from here. */
function uncharged(order: ChargeOrder, told: { status: string; note: string; warning: string }): ChargeResult {
  storeCharge(order.installment.id, {
    booklet_payment_provider: order.collector,
    booklet_payment_kind: order.chargeType,
    booklet_external_reference: order.reference,
    booklet_payment_status: told.status,
    booklet_admin_note: told.note.slice(0, 1000),
  })
  return {
    installmentId: order.installment.id,
    ok: false,
    provider: order.collector,
    chargeType: order.chargeType,
    status: told.status,
    warning: told.warning,
  }
}

async function chargeAtProvider(order: ChargeOrder, guard: () => void): Promise<ChargeResult> {
  const { installment, chargeType } = order
  const asked = await askProvider(order, guard)
  guard()
  if ('answer' in asked) {
    const charge = readCharge(asked.answer, order)
    // The charge is an older one that was paid meanwhile.
    if (isPaidStatus(charge.status)) {
      stored(order, { ...charge, status: 'pending' })
      settleCreditBookletPayment(installment.id, asked.answer)
      return { installmentId: installment.id, skipped: true, status: 'paid' }
    }
    const isSlip = chargeType === 'boleto'
    return stored(order, charge, isSlip || ended(charge.status) ? note(asked.answer) : '')
  }

  const { failure, slipId } = asked
  if (slipId) {
    // It was made all the same: its document comes by asking about it.
    storeCharge(installment.id, {
      booklet_charge_amount_cents: order.cents,
      booklet_payment_id: slipId,
      booklet_payment_kind: 'boleto',
      booklet_payment_provider: order.collector,
      booklet_external_reference: order.reference,
      booklet_payment_status: 'pending',
      booklet_admin_note: failure.slice(0, 1000),
    })
    return recoveredSlip(bookletInstallment(installment.id)!)
  }
  return uncharged(order, { status: `${chargeType}_unavailable`, note: failure, warning: failure })
}

function stored(order: ChargeOrder, charge: ProviderCharge, warning = ''): ChargeResult {
  const { installment, chargeType, cents, reference, collector } = order
  const isSlip = chargeType === 'boleto'
  storeCharge(installment.id, {
    booklet_charge_amount_cents: cents,
    booklet_payment_provider: charge.provider,
    booklet_payment_kind: chargeType,
    booklet_payment_id: charge.paymentId,
    booklet_external_reference: reference,
    booklet_pix_payload: isSlip ? '' : charge.payload,
    booklet_pix_qr_data_url: isSlip ? '' : charge.picture,
    booklet_boleto_line: isSlip ? charge.line : '',
    booklet_boleto_barcode: isSlip ? charge.barcode : '',
    booklet_payment_status: charge.status,
    booklet_payment_url: charge.address,
    booklet_expires_at: charge.expiresAt,
    booklet_admin_note: warning.slice(0, 1000),
  })
  return {
    installmentId: installment.id,
    ok: !ended(charge.status) && (!isSlip || [charge.address, charge.line, charge.barcode].some(Boolean)),
    provider: charge.provider,
    chargeType,
    paymentId: charge.paymentId,
    status: charge.status,
    paymentUrl: charge.address,
    boletoLine: charge.line,
    expiresAt: charge.expiresAt || null,
    renewable: charge.provider !== 'manual',
    fallback: charge.provider === 'manual' && collector !== 'manual',
    warning,
  }
}
