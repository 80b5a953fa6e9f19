import type { Fields } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { cents } from '../../../common/pricing/rounding'
import { paidAhead } from '../../tables/open-bill'
import type { ChargedTable } from '../../tables/phone/charged'
import type { PhonePayment } from './payments'

/** What a sale comes to, and what of it a table's guests had paid before. */
export type Charge = { total: number; paidBefore: number }

/** A phone rounds each weighed plate in its own way: of many `lines` that makes some cents. */
export const agree = (a: number, b: number, lines = 0): boolean =>
  Math.abs(toCents(a) - toCents(b)) <= Math.max(2, lines)

/** The phone may have charged the whole table, or what its guests still owed. */
export function chargeOf(
  payload: Fields,
  payments: readonly PhonePayment[],
  goods: number,
  table: ChargedTable | null,
): Charge {
  const total = cents(payload.total) || goods
  const paid = payments.length ? roundCurrency(payments.reduce((sum, { amount }) => sum + amount, 0)) : total
  const ahead = paidAhead(table?.bill.partials ?? [])
  if (ahead && agree(paid + ahead, total)) return { total, paidBefore: ahead }
  if (!agree(paid, total))
    throw new Error('As formas de pagamento da venda móvel não fecham com o total. A venda foi preservada na Cloud.')
  if (!table || !ahead) return { total, paidBefore: 0 }
  const whole = roundCurrency(goods * (1 + table.servicePercent / 100))
  const onlyRest = toCents(total + ahead) <= toCents(whole)
  return onlyRest ? { total: roundCurrency(total + ahead), paidBefore: ahead } : { total, paidBefore: 0 }
}
