import { currency } from '../../common/money'
import { mostCash } from '../../common/selling/cash'

/** Money as a request says it: null where it says none. An empty field is no 0. */
export function cashAmount(value: unknown): number | null {
  const typed = typeof value === 'string' ? value.trim() : value
  const amount = typeof typed === 'number' || (typeof typed === 'string' && typed) ? Number(typed) : Number.NaN
  if (amount > mostCash) throw new Error(`Confira o valor: o máximo é ${currency(mostCash)}.`)
  return amount >= 0 ? amount : null
}
