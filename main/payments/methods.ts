import { roundCurrency } from '../../common/money'
import { type Fields, isSet, numberOf, positive } from '../../common/pricing/fields'
import type { paymentMethods } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { normalizePixMode, pixMethodMatches, syncPixPaymentMethod } from './pix-mode'

export type PaymentMethod = RowOf<typeof paymentMethods>

const feeModes = ['none', 'percent', 'fixed', 'combined'] as const
export type FeeMode = (typeof feeModes)[number]
export type InstallmentFee = { type: FeeMode; value: number; percent: number; fixed: number }

const feeModeOf = (value: unknown, otherwise: FeeMode): FeeMode => feeModes.find(mode => mode === value) ?? otherwise

/** A card's fees by number of installments. What cannot be read or charges nothing leaves the standard fee in force. */
export function parseInstallmentFeeSchedule(given: unknown): Record<string, InstallmentFee> {
  let table = given
  if (typeof given === 'string') {
    try {
      table = JSON.parse(given || '{}')
    } catch {
      return {}
    }
  }
  if (!table || typeof table !== 'object' || Array.isArray(table)) return {}
  const fees: Record<string, InstallmentFee> = {}
  for (let count = 1; count <= 24; count++) {
    const entry = (table as Fields)[count]
    if (entry === undefined || entry === null || entry === '') continue
    const record = (typeof entry === 'object' ? entry : {}) as Fields
    const type = feeModeOf(record.type, 'percent')
    const value = positive(record.value ?? record.percent ?? record.fixed ?? entry)
    const percent =
      type === 'none' || type === 'fixed' ? 0 : positive(record.percent ?? (type === 'percent' ? value : 0))
    const fixed = type === 'none' || type === 'percent' ? 0 : positive(record.fixed ?? (type === 'fixed' ? value : 0))
    if (type === 'none' || percent > 0 || fixed > 0) fees[count] = { type, value, percent, fixed }
  }
  return fees
}

export type DecoratedPaymentMethod = ReturnType<typeof decoratePaymentMethodRow>

export function decoratePaymentMethodRow(row: PaymentMethod) {
  const feeMode = feeModeOf(row.fee_mode, 'combined')
  const installmentFeeEnabled = isSet(row.installment_fee_enabled)
  const installmentFeeSchedule = parseInstallmentFeeSchedule(row.installment_fee_schedule)
  return {
    ...row,
    fee_mode: feeMode,
    feeMode,
    installment_fee_enabled: installmentFeeEnabled,
    installmentFeeEnabled,
    installment_fee_schedule: installmentFeeSchedule,
    installmentFeeSchedule,
    affectsCash: isSet(row.affects_cash),
    quickAccess: isSet(row.quick_access),
    active: isSet(row.active),
  }
}

export type PaymentMethodFee = {
  feeMode: FeeMode
  feePercent: number
  feeFixed: number
  feeAmount: number
  netAmount: number
  installments: number
  source: string
}

/** What a method keeps of a payment; a card may have its own fee for each number of installments. */
export function calculatePaymentMethodFee(
  method: Fields,
  amount: unknown,
  installments: unknown = 1,
): PaymentMethodFee {
  const paid = Math.max(0, roundCurrency(amount))
  const count = Math.min(24, Math.max(1, Math.trunc(numberOf(installments)) || 1))
  const byCount =
    method.kind === 'credit_card' && isSet(method.installment_fee_enabled)
      ? parseInstallmentFeeSchedule(method.installment_fee_schedule)[count]
      : undefined
  const feeMode = byCount?.type ?? feeModeOf(method.fee_mode ?? method.feeMode, 'combined')
  const charged = byCount ?? { percent: positive(method.fee_percent), fixed: positive(method.fee_fixed) }
  const feePercent = feeMode === 'fixed' || feeMode === 'none' ? 0 : charged.percent
  const feeFixed = feeMode === 'percent' || feeMode === 'none' ? 0 : charged.fixed
  const feeAmount = Math.min(paid, Math.max(0, roundCurrency((paid * feePercent) / 100 + feeFixed)))
  return {
    feeMode,
    feePercent,
    feeFixed,
    feeAmount,
    netAmount: Math.max(0, roundCurrency(paid - feeAmount)),
    installments: count,
    source: byCount ? `${count}x` : 'default',
  }
}

/** By id, else by code; a method that is switched off takes no money. */
export function activePaymentMethod(id: unknown, code: unknown): PaymentMethod | undefined {
  const byId = numberOf(id)
    ? statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE id = ? AND active = 1').get(numberOf(id))
    : undefined
  if (byId || !code) return byId
  return statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE code = ? AND active = 1').get(
    String(code),
  )
}

/** The methods in the order of the till. Of the PIX methods only the one whose provider is in use is offered. */
export function paymentMethodList({ activeOnly = false } = {}): DecoratedPaymentMethod[] {
  const mode = normalizePixMode(getSetting('pix_preferred_mode'))
  return statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods ORDER BY sort_order, name')
    .all()
    .filter(row => (!activeOnly || row.active === 1) && pixMethodMatches(row, mode === 'none' ? 'manual' : mode))
    .map(decoratePaymentMethodRow)
}

export function listPaymentMethods({ activeOnly }: { activeOnly?: boolean } = {}): DecoratedPaymentMethod[] {
  syncPixPaymentMethod()
  return paymentMethodList({ activeOnly })
}
