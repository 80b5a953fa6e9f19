import { type Fields, isSet, numberOf, positive } from '../fields'
import { recordOf, storedRecord } from '../json'
import { roundCurrency } from '../money'
import { cents } from './rounding'

const feeModes = ['none', 'percent', 'fixed', 'combined'] as const
export type FeeMode = (typeof feeModes)[number]
export type InstallmentFee = { type: FeeMode; value: number; percent: number; fixed: number }

export const feeModeOf = (value: unknown, otherwise: FeeMode): FeeMode =>
  feeModes.find(mode => mode === value) ?? otherwise

export const withPercent = (mode: FeeMode) => mode === 'percent' || mode === 'combined'
export const withFixed = (mode: FeeMode) => mode === 'fixed' || mode === 'combined'

/** A card's fees by number of installments. What cannot be read or charges nothing leaves the standard fee in force. */
export function parseInstallmentFeeSchedule(given: unknown): Record<string, InstallmentFee> {
  const table = typeof given === 'string' ? storedRecord(given) : recordOf(given)
  const fees: Record<string, InstallmentFee> = {}
  for (let count = 1; count <= 24; count++) {
    const entry = table[count]
    if (entry === undefined || entry === null || entry === '') continue
    const record = (typeof entry === 'object' ? entry : {}) as Fields
    const type = feeModeOf(record.type, 'percent')
    const value = positive(record.value ?? record.percent ?? record.fixed ?? entry)
    const percent = withPercent(type) ? positive(record.percent ?? (type === 'percent' ? value : 0)) : 0
    const fixed = withFixed(type) ? positive(record.fixed ?? (type === 'fixed' ? value : 0)) : 0
    if (type === 'none' || percent > 0 || fixed > 0) fees[count] = { type, value, percent, fixed }
  }
  return fees
}

/** What a method takes off an amount by itself. */
export const methodDiscount = (method: Fields | null | undefined, amount: number): number =>
  Math.min(amount, cents((amount * positive(method?.discount_percent)) / 100 + positive(method?.discount_fixed)))

/** A sale as far as its way of paying can make it cheaper. */
export type SaleToPay = {
  gross: number
  /** Given by hand. */
  manual: number
  /** What parts of the program pay of it, such as a pet's plan: nobody pays that now. */
  byParts: number
  /** What a table's guests have paid of it: a payment, too. */
  paidAhead: number
}

/** What the only way of paying takes off a sale; one that is paid in several has none. */
export const discountForPaying = (
  method: Fields | null | undefined,
  { gross, manual, byParts, paidAhead }: SaleToPay,
): number => (paidAhead > 0 ? 0 : methodDiscount(method, positive(roundCurrency(gross - manual - byParts))))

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
  const feePercent = withPercent(feeMode) ? (byCount?.percent ?? positive(method.fee_percent)) : 0
  const feeFixed = withFixed(feeMode) ? (byCount?.fixed ?? positive(method.fee_fixed)) : 0
  const feeAmount = Math.min(paid, roundCurrency((paid * feePercent) / 100 + feeFixed))
  return {
    feeMode,
    feePercent,
    feeFixed,
    feeAmount,
    netAmount: roundCurrency(paid - feeAmount),
    installments: count,
    source: byCount ? `${count}x` : 'default',
  }
}
