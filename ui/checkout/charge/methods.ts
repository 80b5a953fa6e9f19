/*
 * A payment row is matched to its configured method, and a method is given its label for the
 * counter, both from the till's state unless another configuration is passed.
 */
import { normalizePixProvider, type PixMode } from '../../../common/selling/pix-providers'
import { pos } from '../../pos/state'
import type { PaymentRow, PosPaymentConfig, PosPaymentMethod } from '../../pos/types'
import { activeMethods } from '../sale/payment/methods'

/** The method that a part of the payment goes through. */
export function paymentMethodForRow(row: PaymentRow | undefined): PosPaymentMethod | undefined {
  if (!row) return undefined
  const { paymentMethods } = pos()
  // The code is tried before the id, and the active methods before the full list. Ids are compared
  // as numbers, so '7' matches 7.
  const method =
    (row.methodCode && paymentMethods.find(({ code }) => code === row.methodCode)) ||
    activeMethods().find(({ id }) => Number(id) === Number(row.methodId)) ||
    paymentMethods.find(({ id }) => Number(id) === Number(row.methodId))
  // A copy gets the other name, since the method found belongs to the shared state.
  return method && row.creditAuthorizationMode === 'balance' ? { ...method, name: 'Saldo do cliente' } : method
}

const pixNames: Partial<Record<PixMode, string>> = {
  mercado_pago: 'PIX Checkout',
  pagbank: 'PIX PagBank',
  stone: 'PIX Stone',
}

const codeNames: Record<string, string> = {
  pix_mp: 'PIX Checkout',
  pix_pagbank: 'PIX PagBank',
  pix_stone: 'PIX Stone',
  debit_manual: 'Débito',
  credit_manual: 'Crédito',
}

/** What a method is called at the counter. */
export function paymentProviderLabel(
  method: PosPaymentMethod | undefined,
  config: PosPaymentConfig = pos().paymentConfig,
): string {
  const code = String(method?.code ?? '').toLowerCase()
  const provider = normalizePixProvider(method?.provider || code)
  const isPix = method?.kind === 'pix'
  // Object.hasOwn keeps a code such as 'constructor' from finding an inherited property. Without a
  // known code, a PIX is named by its provider: 'stone' gives 'PIX Stone'.
  const named = (Object.hasOwn(codeNames, code) && codeNames[code]) || (isPix && pixNames[provider])
  if (named) return named
  if (code === 'pix_manual' || (isPix && provider === 'manual'))
    return config.manualPixConfigured ? 'PIX por chave' : 'PIX'
  return method?.name || 'Pagamento'
}
