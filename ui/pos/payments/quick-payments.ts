import type { PosPaymentMethod } from '../types'

const lower = (text: unknown) => String(text ?? '').toLowerCase()

/** By code first, so that a shop's own terminal of the same kind does not take the place of the usual button. */
const picks = [
  { code: 'cash', kind: 'cash', action: 'checkout_payment_cash', label: 'Dinheiro' },
  { code: '', kind: 'pix', action: 'checkout_payment_pix', label: 'PIX' },
  { code: 'debit_manual', kind: 'debit_card', action: 'checkout_payment_debit', label: 'Débito' },
  { code: 'credit_manual', kind: 'credit_card', action: 'checkout_payment_credit', label: 'Crédito' },
  { code: 'credit_store', kind: 'credit', action: 'checkout_payment_store_credit', label: 'Fiado' },
] as const

type Usual = (typeof picks)[number]
export type QuickPayment = { method: PosPaymentMethod } & Pick<Usual, 'kind' | 'action' | 'label'>

const pickFrom = (methods: readonly PosPaymentMethod[], { code, kind }: Usual): PosPaymentMethod | undefined =>
  (code && methods.find(known => lower(known.code) === code)) || methods.find(known => lower(known.kind) === kind)

/** The method that a kind usually means, whether it has a button or not. */
export const usualMethod = (methods: readonly PosPaymentMethod[], kind: Usual['kind']): PosPaymentMethod | undefined =>
  pickFrom(methods, picks.find(pick => pick.kind === kind)!)

const hasButton = ({ quickAccess, quick_access }: PosPaymentMethod) => quickAccess !== false && quick_access !== 0

/** One method of each usual kind, with its key and its short name. Whose button is switched off is among the others. */
export function quickPayments(methods: readonly PosPaymentMethod[]): QuickPayment[] {
  const left = methods.filter(method => lower(method.code) !== 'customer_credit' && hasButton(method))
  return picks.flatMap(pick => {
    const method = pickFrom(left, pick)
    if (!method) return []
    left.splice(left.indexOf(method), 1)
    const { kind, action, label } = pick
    return { kind, action, label, method }
  })
}

export const quickPaymentMethods = (methods: readonly PosPaymentMethod[]): PosPaymentMethod[] =>
  quickPayments(methods).map(({ method }) => method)
