import { shiftDate } from '../../../common/dates'
import { numberOf } from '../../../common/fields'
import type { CheckoutCustomer, CreditTerms } from '../../../common/selling/sale'
import { digitsOf } from '../../../common/text'
import type { ResultOf } from '../../../main/program/channels'
import { todayLocal } from '../../shell/words/dates'

export type CreditDefaults = Pick<
  ResultOf<'credit:defaults'>,
  'dueDays' | 'installments' | 'interestMode' | 'interestPercent'
>

/** Until the shop's own terms have come. */
export const usualTerms: CreditDefaults = {
  dueDays: 30,
  interestPercent: 0,
  interestMode: 'monthly',
  installments: 1,
}

type Working = 'adminPin' | 'dueDays' | 'firstDueDate' | 'installments' | 'installmentDueDates' | 'interestMode'
export type WorkingTerms = CreditTerms & Required<Pick<CreditTerms, Working | 'interestPercent' | 'note'>>

export const inDays = (days: number): string => shiftDate(todayLocal(), days)

const withinYear = (days: unknown) => Math.min(365, Math.max(1, Math.trunc(numberOf(days)) || 30))

/** Another rhythm: the first date follows it, and dates that were chosen by hand no longer fit. */
export const everyDays = (days: number) => {
  const dueDays = withinYear(days)
  return { dueDays, bookletIntervalDays: dueDays, firstDueDate: inDays(dueDays), installmentDueDates: [] }
}

/** As the shop usually agrees it, or as it was agreed before for this sale; the PIN is asked for each time. */
export const startingTerms = (
  defaults: CreditDefaults,
  agreed: boolean,
  before: CreditTerms | null = null,
): WorkingTerms => ({
  ...everyDays(defaults.dueDays),
  ...agreedTerms(defaults, agreed),
  note: '',
  ...before,
  adminPin: '',
})

/** Prices that already are those of a sale on credit carry no further interest. */
const agreedTerms = (defaults: CreditDefaults, agreed: boolean) => ({
  installments: defaults.installments,
  interestPercent: agreed ? 0 : defaults.interestPercent,
  interestMode: defaults.interestMode,
})

/** The shop's terms came late, or changed: what the operator has typed stays. */
export function withDefaults(
  terms: WorkingTerms,
  defaults: CreditDefaults,
  edited: ReadonlySet<string>,
  agreed: boolean,
): WorkingTerms {
  const fresh = { ...agreedTerms(defaults, agreed), ...(edited.has('firstDueDate') ? {} : everyDays(defaults.dueDays)) }
  const kept = Object.entries(fresh).filter(
    ([field]) => !edited.has(field) && !(edited.has('dueDays') && Object.hasOwn(everyDays(1), field)),
  )
  return { ...terms, ...Object.fromEntries(kept) }
}

export type CustomerRefusal = { message: string; field: 'name' | 'phone' }

/** Somebody must owe it, and whoever is written to needs a whole number. */
export function refusedDebtor({ name, phone }: CheckoutCustomer): CustomerRefusal | null {
  if (!name.trim()) return { message: 'Selecione um cliente ou informe o nome para continuar.', field: 'name' }
  const digits = digitsOf(phone).length
  if (digits > 0 && digits < 10)
    return {
      message: 'Confira o WhatsApp com DDD ou deixe o campo vazio para continuar sem envio automático.',
      field: 'phone',
    }
  return null
}

export const isAdminPin = (pin: string): boolean => /^\d{4,8}$/.test(pin)
