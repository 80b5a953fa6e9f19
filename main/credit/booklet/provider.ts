import { textOf } from '../../../common/fields'
import { normalizePixProvider } from '../../../common/selling/pix-providers'
import { deviceRoleState } from '../../computer/role'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { knownConnections } from '../../payments/pix-mode'
import { bookletProvider } from './settings'
import type { BookletInstallment, BookletProvider, BookletRow, ChargeType } from './types'

export type Collector = Exclude<BookletProvider, 'auto'>

export const chargeTypeOf = (value: unknown): ChargeType =>
  textOf(value).toLowerCase() === 'boleto' ? 'boleto' : 'pix'

/** Who collects an installment. A bank slip needs a provider that is connected. */
export function collectorOf(asked: unknown, chargeType: ChargeType): Collector {
  const provider = bookletProvider(asked)
  if (chargeType === 'pix') return provider === 'auto' ? preferredCollector() : provider
  const { mercadoPagoConnected, pagBankConnected } = knownConnections()
  const chosen =
    provider === 'mercadopago' || provider === 'pagbank' ? provider : mercadoPagoConnected ? 'mercadopago' : 'pagbank'
  if (!(chosen === 'pagbank' ? pagBankConnected : mercadoPagoConnected))
    throw new Error('Conecte e teste o provedor de boleto nas configurações antes de emitir.')
  return chosen
}

/** The way in which the till takes PIX. */
function preferredCollector(): Collector {
  const mode = normalizePixProvider(getSetting('pix_preferred_mode'))
  if (mode !== 'none') return mode === 'mercado_pago' ? 'mercadopago' : mode
  const { mercadoPagoConnected, pagBankConnected, stoneConnected } = knownConnections()
  if (mercadoPagoConnected) return 'mercadopago'
  if (pagBankConnected) return 'pagbank'
  return stoneConnected ? 'stone' : 'manual'
}

export const bookletCode = (booklet: BookletRow): string => textOf(booklet.booklet_code) || `CAR-${booklet.id}`

const unconfirmed = ['pix_unavailable', 'boleto_unavailable']

/**
 * The name of a charge at the provider. Asked for twice under one name, it is made once: whoever got no answer asks for the
 * same again. Only a charge that is to replace an older one gets a name of its own.
 */
export function chargeReference(
  booklet: BookletRow,
  installment: BookletInstallment,
  chargeType: ChargeType,
  replaces: boolean,
): string {
  const { booklet_external_reference, booklet_payment_status, booklet_payment_kind } = installment
  if (
    booklet_external_reference &&
    booklet_payment_kind === chargeType &&
    unconfirmed.includes(textOf(booklet_payment_status))
  )
    return booklet_external_reference
  const parts = [bookletCode(booklet), `P${String(installment.installment_number).padStart(3, '0')}`]
  if (chargeType === 'boleto') parts.push('BOL')
  // Every register counts its sales by itself, and they share one account at the provider.
  if (deviceRoleState().role === 'terminal') parts.push(sha256(deviceFingerprint()).slice(0, 6).toUpperCase())
  const reference = parts
    .join('-')
    .replace(/[^A-Za-z0-9-]/g, '')
    .slice(0, 48)
  return replaces ? `${reference}-R${Date.now().toString(36)}`.slice(0, 64) : reference
}
