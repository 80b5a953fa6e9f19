import { textOf } from '../../../../common/fields'
import { chargeOf as standingOf } from '../../../../common/finance/charge'
import { toCents } from '../../../../common/money'
import { paysFormerKey } from '../../../payments/manual-pix'
import { localQrCodeDataUrl } from '../../../payments/pix/qr-code'
import type { BookletInstallment, BookletRow } from '../../booklet/types'
import { isOwed, openBalance } from '../../open-balance'

/** How one page of a booklet is paid from home. */
export type PageCharge = {
  isSlip: boolean
  /** Empty where there is no code, or none that should be paid. */
  picture: string
  pixPayload: string
  slipLine: string
  address: string
  /** There is a code, but what is paid with it would not be booked. */
  isOutdated: boolean
  /** Who collects, and whether the payment is booked by itself. */
  channel: string
}

export function chargeOf(page: BookletInstallment, credit: Pick<BookletRow, 'booklet_charge_type'>): PageCharge {
  const isSlip = (textOf(page.booklet_payment_kind) || textOf(credit.booklet_charge_type)) === 'boleto'
  const stored = {
    pixPayload: isSlip ? '' : textOf(page.booklet_pix_payload),
    slipLine: isSlip ? textOf(page.booklet_boleto_line) : '',
    address: textOf(page.booklet_payment_url),
    picture: isSlip ? localQrCodeDataUrl(page.booklet_payment_url) : textOf(page.booklet_pix_qr_data_url),
  }
  const isOutdated = stored.picture !== '' && isOwed(page) && !isBookable(page)
  const none = { pixPayload: '', slipLine: '', address: '', picture: '' }
  return { isSlip, ...(isOwed(page) && !isOutdated ? stored : none), isOutdated, channel: channelOf(page, isSlip) }
}

/**
 * Money is booked for exactly what is owed. Of an older amount, for a charge that ended or on a key that the shop no longer
 * uses, it would be paid in vain.
 */
export function isBookable(page: Omit<BookletInstallment, 'booklet_pix_qr_data_url'>): boolean {
  const { booklet_charge_amount_cents: charged, booklet_expires_at: end } = page
  if (standingOf(page).is === 'ended') return false
  if (page.booklet_payment_status === 'manual' && paysFormerKey(textOf(page.booklet_pix_payload))) return false
  return !(charged > 0 && charged !== toCents(openBalance(page))) && !(end && Date.parse(end) <= Date.now())
}

const pixChannels: Record<string, string> = {
  mercadopago: 'Mercado Pago - baixa automática',
  pagbank: 'PagBank - baixa automática',
  stone: 'Stone - baixa automática',
  manual: 'PIX manual - conferência pela loja',
}

function channelOf(page: BookletInstallment, isSlip: boolean): string {
  const provider = textOf(page.booklet_payment_provider)
  if (!isSlip) return pixChannels[provider] ?? 'PIX aguardando configuração'
  if (page.booklet_payment_status === 'scheduled') return 'Boleto Mercado Pago - emissão programada'
  return `Boleto ${provider === 'pagbank' ? 'PagBank' : 'Mercado Pago'} - baixa automática`
}
