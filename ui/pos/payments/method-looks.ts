import { Banknote, CreditCard, type LucideIcon, NotebookPen, QrCode } from 'lucide-react'
import { asPaymentKind, type PaymentKind } from '../../../common/selling/payment-kinds'
import { normalizePixProvider, type PixMode, pixProviderName } from '../../../common/selling/pix-providers'
import type { PosPaymentConfig, PosPaymentMethod } from '../types'

const icons: Record<PaymentKind, LucideIcon> = {
  cash: Banknote,
  pix: QrCode,
  debit_card: CreditCard,
  credit_card: CreditCard,
  voucher: CreditCard,
  credit: NotebookPen,
  custom: CreditCard,
}

export const methodIcon = (method: PosPaymentMethod | undefined): LucideIcon => icons[asPaymentKind(method?.kind)]

/** Through whom a PIX of this till goes. */
export function pixModeOf(method: PosPaymentMethod | undefined, config: PosPaymentConfig): PixMode {
  const chosen = normalizePixProvider(config.pixMode)
  return chosen === 'none' ? normalizePixProvider(method?.provider || method?.code) : chosen
}

const hints: Record<Exclude<PaymentKind, 'pix'>, string> = {
  cash: 'Dinheiro e troco',
  credit_card: 'Crédito e parcelas',
  debit_card: 'Débito',
  voucher: 'Recebimento manual',
  credit: 'Fiado / convênio',
  custom: 'Recebimento manual',
}

/** One quiet line under the method's name. */
export function methodHint(method: PosPaymentMethod, config: PosPaymentConfig): string {
  const kind = asPaymentKind(method.kind)
  if (kind !== 'pix') return hints[kind]
  const mode = pixModeOf(method, config)
  if (mode === 'manual' || mode === 'none') return 'QR da loja • confirmação manual'
  return `QR automático • ${mode === 'pagbank' ? 'PagBank' : pixProviderName(mode)}`
}

const quickHints: Record<PaymentKind, string> = {
  cash: 'Informar recebido e calcular troco',
  pix: 'Gerar QR Code com valor exato',
  credit_card: 'Crédito e parcelas',
  debit_card: 'Débito na maquininha',
  voucher: 'Confirmar recebimento',
  credit: 'Fiado / convênio',
  custom: 'Confirmar recebimento',
}

/** The same in the quick list: what happens when it is chosen. */
export const quickMethodHint = ({ kind }: PosPaymentMethod): string => quickHints[asPaymentKind(kind)]
