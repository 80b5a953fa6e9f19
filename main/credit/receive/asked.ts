import { calendarDay, isShopDay } from '../../../common/dates'
import { textOf, writtenNumber } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { businessDate } from '../../frame/clock'

/** The money that a customer brings or owes; null where the request names none and everything is meant. */
export function askedAmount(value: unknown, refusal = 'Informe um valor recebido maior que zero.'): number | null {
  const text = textOf(value)
  if (!text) return null
  const typed = typeof value === 'number' ? value : /^[\d.,]+$/.test(text) ? writtenNumber(text) : Number.NaN
  const amount = roundCurrency(typed)
  if (!(amount > 0)) throw new Error(refusal)
  // "1.234" may mean a thousand, or one real and a slip of the finger.
  if (Math.abs(typed - amount) > 0.0001) throw new Error('Informe o valor com no máximo duas casas decimais.')
  return soundAmount(amount)
}

/** The day on which it came in: today where the request names none. */
export function askedPaymentDate(value: unknown): string {
  const today = businessDate()
  const day = askedDay(value, 'Informe uma data de pagamento válida, até hoje.') || today
  if (day > today) throw new Error('A data do pagamento não pode ser futura.')
  return day
}

/** Empty where the request names none. A day that no calendar has was meant to be another one. */
export function askedDay(value: unknown, refusal: string): string {
  const day = calendarDay(value)
  if (!isShopDay(day) && textOf(value)) throw new Error(refusal)
  return day
}

export const askedMethod = (value: unknown): string => textOf(value).slice(0, 80) || 'Não informado'
export const askedNote = (value: unknown): string => textOf(value).slice(0, 1000)

/** What is more than the debt: change for who pays in cash, unless it is to stay; the customer's credit otherwise. */
export function splitExcess(excess: number, method: string, disposition: unknown) {
  const asCredit = method.toLowerCase() !== 'dinheiro' || textOf(disposition).toLowerCase() === 'store_credit'
  return {
    excessDisposition: asCredit ? ('store_credit' as const) : ('change' as const),
    changeAmount: asCredit ? 0 : excess,
    storeCreditGenerated: asCredit ? excess : 0,
  }
}
