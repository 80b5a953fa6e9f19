/*
 * Forecasts what a payment method keeps of an amount and what is left. The table by installments,
 * given as JSON text or as an object, is first brought into one shape; a count without an entry
 * falls back to the method's own fee.
 */
import { roundCurrency } from '../../common/money'
import { type Fields, isSet, numberOf, positive } from '../../common/pricing/fields'

const feeModes = ['none', 'percent', 'fixed', 'combined'] as const
export type FeeMode = (typeof feeModes)[number]
type Fee = { type: FeeMode; value: number; percent: number; fixed: number }

const feeModeOf = (value: unknown, otherwise: FeeMode): FeeMode => feeModes.find(mode => mode === value) ?? otherwise

const withPercent = (mode: FeeMode) => mode === 'percent' || mode === 'combined'
const withFixed = (mode: FeeMode) => mode === 'fixed' || mode === 'combined'

/** A card's fees by number of installments, as the settings edit them. */
export function normalizeInstallmentFeeTable(given: unknown): Record<string, Fee> {
  let table = given
  if (typeof given === 'string') {
    try {
      table = JSON.parse(given || '{}')
    } catch {
      // Unreadable text counts as an empty table, so the method's own fee applies.
      return {}
    }
  }
  if (!table || typeof table !== 'object' || Array.isArray(table)) return {}
  const fees: Record<string, Fee> = {}
  for (const [key, entry] of Object.entries(table)) {
    if (entry === undefined || entry === null || entry === '') continue
    const record = (typeof entry === 'object' ? entry : {}) as Fields
    const type = feeModeOf(record.type, 'percent')
    // A bare figure is a percentage: for an entry of 3.5 the type falls to percent and the value
    // to the entry itself.
    const value = positive(record.value ?? record.percent ?? record.fixed ?? entry)
    const percent = withPercent(type) ? positive(record.percent ?? (type === 'percent' ? value : 0)) : 0
    const fixed = withFixed(type) ? positive(record.fixed ?? (type === 'fixed' ? value : 0)) : 0
    // Keys end up between 1 and 24: "30" becomes 24 and "0" becomes 1. Where two keys meet, the
    // later entry wins.
    const count = Math.min(24, Math.max(1, Math.trunc(numberOf(key)) || 1))
    // An entry of type none is kept, as it makes that count free instead of falling back; other
    // entries without a fee are dropped.
    if (type === 'none' || percent > 0 || fixed > 0) fees[count] = { type, value, percent, fixed }
  }
  return fees
}

/** What a method will keep of an amount. Only a forecast: the fee of a stored sale is worked out when it is stored. */
export function installmentFeeFor(method: Fields | null | undefined, amount: unknown, installments: unknown = 1) {
  const paid = positive(amount)
  const count = Math.max(1, numberOf(installments))
  const byCount =
    method?.kind === 'credit_card' && isSet(method.installment_fee_enabled ?? method.installmentFeeEnabled)
      ? normalizeInstallmentFeeTable(method.installment_fee_schedule ?? method.installmentFeeSchedule)[count]
      : undefined
  const mode = byCount?.type ?? feeModeOf(method?.fee_mode ?? method?.feeMode, 'combined')
  const percent = withPercent(mode) ? (byCount?.percent ?? positive(method?.fee_percent)) : 0
  const fixed = withFixed(mode) ? (byCount?.fixed ?? positive(method?.fee_fixed)) : 0
  // The fee never passes the amount: 2 percent plus 0.50 takes 2.50 of 100, but of 0.30 it takes
  // 0.30 and leaves 0.
  const fee = Math.min(paid, roundCurrency((paid * percent) / 100 + fixed))
  return { fee, net: Math.max(0, roundCurrency(paid - fee)), percent, fixed, installments: count, mode }
}
