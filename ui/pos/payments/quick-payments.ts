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

export type QuickPayment = { method: PosPaymentMethod } & Pick<(typeof picks)[number], 'kind' | 'action' | 'label'>

/** One method of each usual kind, with its key and its short name. */
export function quickPayments(methods: readonly PosPaymentMethod[]): QuickPayment[] {
  const left = methods.filter(({ code }) => lower(code) !== 'customer_credit')
  return picks.flatMap(({ code, ...pick }) => {
    const method =
      (code && left.find(known => lower(known.code) === code)) || left.find(known => lower(known.kind) === pick.kind)
    if (!method) return []
    left.splice(left.indexOf(method), 1)
    return { ...pick, method }
  })
}

export const quickPaymentMethods = (methods: readonly PosPaymentMethod[]): PosPaymentMethod[] =>
  quickPayments(methods).map(({ method }) => method)
