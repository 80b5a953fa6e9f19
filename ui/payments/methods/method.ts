import { isSet, numberOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import {
  calculatePaymentMethodFee,
  type InstallmentFee,
  withFixed,
  withPercent,
} from '../../../common/pricing/method-fees'
import type { DecoratedPaymentMethod } from '../../../main/payments/methods'

export type { DecoratedPaymentMethod as PaymentMethod }

/** A method while its form is open. */
export type MethodDraft = ReturnType<typeof draftOf>

/** A new one starts behind all others, at the end of the till's list. */
export function draftOf(method?: DecoratedPaymentMethod) {
  return {
    id: method?.id,
    name: method?.name ?? '',
    kind: method?.kind ?? 'custom',
    provider: method?.provider || 'manual',
    sortOrder: method?.sort_order ?? 100,
    settlementDays: numberOf(method?.settlement_days),
    feeMode: method?.feeMode ?? ('none' as const),
    feePercent: numberOf(method?.fee_percent),
    feeFixed: numberOf(method?.fee_fixed),
    installmentFeeEnabled: isSet(method?.installmentFeeEnabled),
    installmentFeeSchedule: { ...method?.installmentFeeSchedule } as Record<string, InstallmentFee>,
    discountPercent: numberOf(method?.discount_percent),
    discountFixed: numberOf(method?.discount_fixed),
    quickAccess: method?.quickAccess ?? true,
    affectsCash: method?.affectsCash ?? false,
    active: method?.active ?? true,
  }
}

/** As it is saved: what the form does not show charges nothing. */
export function saveRecordOf(draft: MethodDraft) {
  const card = draft.kind === 'credit_card'
  return {
    ...draft,
    feePercent: withPercent(draft.feeMode) ? draft.feePercent : 0,
    feeFixed: withFixed(draft.feeMode) ? draft.feeFixed : 0,
    installmentFeeEnabled: card && draft.installmentFeeEnabled,
    installmentFeeSchedule: card ? draft.installmentFeeSchedule : {},
  }
}

/** One count's own fee after a change of its type or its value. */
export function changedFee(before: InstallmentFee | undefined, part: Partial<InstallmentFee>): InstallmentFee {
  const { type, value } = { type: before?.type ?? ('percent' as const), value: before?.value ?? 0, ...part }
  const charged = type === 'none' ? 0 : Math.max(0, value)
  return {
    type,
    value: charged,
    percent: type === 'percent' ? charged : 0,
    fixed: type === 'fixed' ? charged : 0,
  }
}

const percentText = (percent: number) => percent.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

export function feeText(method: DecoratedPaymentMethod): string {
  const byCount = Object.keys(method.installmentFeeSchedule).length
  const percent = percentText(method.fee_percent)
  const fixed = currency(method.fee_fixed)
  const standard = { none: 'Sem taxa', percent: `${percent}%`, fixed, combined: `${percent}% + ${fixed}` }
  const fee = method.kind === 'credit_card' && byCount > 0 ? `${byCount} taxa(s) por parcela` : standard[method.feeMode]
  return `${fee} • ${method.affectsCash ? 'entra na gaveta' : 'fora da gaveta'}`
}

/** What is left of R$ 100 in one installment. */
export function exampleOf(method: DecoratedPaymentMethod) {
  const { feeAmount, netAmount } = calculatePaymentMethodFee(method, 100)
  return { fee: currency(feeAmount), net: currency(netAmount), days: method.settlement_days }
}
