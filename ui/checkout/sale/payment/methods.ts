import { isSet } from '../../../../common/fields'
import { normalizePixProvider } from '../../../../common/selling/pix-providers'
import { usualMethod } from '../../../pos/payments/quick-payments'
import { pos } from '../../../pos/state'
import type { PosPaymentConfig, PosPaymentMethod } from '../../../pos/types'
import { visiblePaymentMethods } from '../../../shell/words/sale/payment-methods'

type Payable = { paymentMethods: readonly PosPaymentMethod[]; paymentConfig: PosPaymentConfig }

/** What can be chosen: the active methods, of the PIX ones only that of the provider in use. */
export function activeMethods({ paymentMethods, paymentConfig }: Payable = pos()): PosPaymentMethod[] {
  const ofProvider = paymentMethods.find(
    ({ kind, provider, code }) =>
      kind === 'pix' && normalizePixProvider(provider || code) === normalizePixProvider(paymentConfig.pixMode),
  )
  return visiblePaymentMethods(paymentMethods, ofProvider?.id ?? null).filter(({ code }) => code !== 'customer_credit')
}

export const storeCreditMethod = (): PosPaymentMethod | undefined => usualMethod(activeMethods(), 'credit')

/** Paid in one step at the counter: no customer, nothing to wait for. */
export const isExpress = (method: PosPaymentMethod): boolean =>
  ['cash', 'debit_card', 'credit_card'].includes(method.kind) && !method.requiresCustomer

/** The method that one most likely wants: the given one, the shop's favourite, cash, the first. */
export const likelyMethod = (methods: readonly PosPaymentMethod[], id?: number | null): PosPaymentMethod | undefined =>
  methods.find(method => method.id === id) ??
  methods.find(({ quick_access, quickAccess }) => isSet(quick_access) || isSet(quickAccess)) ??
  methods.find(({ kind }) => kind === 'cash') ??
  methods[0]
