import { Banknote, CreditCard, type LucideIcon, NotebookPen, QrCode } from 'lucide-react'
import { normalizePixProvider, type PixMode, pixProviderName } from '../../../common/selling/pix-providers'
import type { PosPaymentConfig, PosPaymentMethod } from '../types'

const icons: Record<string, LucideIcon> = { cash: Banknote, pix: QrCode, credit: NotebookPen }

export const methodIcon = (method: PosPaymentMethod | undefined): LucideIcon =>
  (method && Object.hasOwn(icons, method.kind) && icons[method.kind]) || CreditCard

/** Through whom a PIX of this till goes. */
export function pixModeOf(method: PosPaymentMethod | undefined, config: PosPaymentConfig): PixMode {
  const chosen = normalizePixProvider(config.pixMode)
  return chosen === 'none' ? normalizePixProvider(method?.provider || method?.code) : chosen
}

/** One quiet line under the method's name. */
export function methodHint(method: PosPaymentMethod, config: PosPaymentConfig): string {
  if (method.kind === 'pix') {
    const mode = pixModeOf(method, config)
    if (mode === 'manual' || mode === 'none') return 'QR da loja • confirmação manual'
    return `QR automático • ${mode === 'pagbank' ? 'PagBank' : pixProviderName(mode)}`
  }
  const hints: Record<string, string> = {
    cash: 'Dinheiro e troco',
    credit_card: 'Crédito e parcelas',
    debit_card: 'Débito',
    credit: 'Fiado / convênio',
  }
  return hints[method.kind] ?? 'Recebimento manual'
}

/** The same in the quick list: what happens when it is chosen. */
export function quickMethodHint({ kind }: PosPaymentMethod): string {
  const hints: Record<string, string> = {
    cash: 'Informar recebido e calcular troco',
    pix: 'Gerar QR Code com valor exato',
    credit_card: 'Crédito e parcelas',
    debit_card: 'Débito na maquininha',
    credit: 'Fiado / convênio',
  }
  return hints[kind] ?? 'Confirmar recebimento'
}
