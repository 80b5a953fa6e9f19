import { Banknote, CreditCard, Landmark, type LucideIcon, QrCode, Wallet } from 'lucide-react'

export type ReceiptMethod = {
  /** As it is stored and printed. */
  name: string
  icon: LucideIcon
  /** The till's action whose key chooses it here, too. */
  action?: string
}

/** How money for a debt comes in. */
export const receiptMethods: readonly ReceiptMethod[] = [
  { name: 'Dinheiro', icon: Banknote, action: 'checkout_payment_cash' },
  { name: 'Pix', icon: QrCode, action: 'checkout_payment_pix' },
  { name: 'Cartão de débito', icon: CreditCard, action: 'checkout_payment_debit' },
  { name: 'Cartão de crédito', icon: CreditCard, action: 'checkout_payment_credit' },
  { name: 'Transferência', icon: Landmark },
  { name: 'Outro', icon: Wallet },
]

/** Only cash is handed back. */
export const isCash = (method: string): boolean => method === 'Dinheiro'
