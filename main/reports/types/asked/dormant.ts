/*
 * Finds products in stock whose last sale, or creation if they never sold, lies at least the asked
 * number of days before the end of the period. It narrows down in steps: recent sales rule
 * products out, the last sale is sought only for the rest, and full records are read only for what
 * is left. The number is checked against the limit before those records are read.
 */
import { calendarDay, daysFromTo, shiftDate } from '../../../../common/dates'
import { numberOf } from '../../../../common/fields'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { eachRow } from '../../../database/each-row'
import { state } from '../../../frame/state'
import { saleSql } from '../../reading/scope'
import { eachSale } from '../net-sales'
import { goodsColumns, goodsOf, goodsWhere, quantitiesFilter } from './goods'
import { answerOf, type Question, refuseTooMany } from './question'
import { soldGoods } from './sold-goods'

/** What lies in the shop and hasn't been sold for so many days, the longest first. */
export function dormantAsked(question: Question): ReportResult {
  if (question.hours) throw new Error('Produtos sem venda consideram dias completos.')
  const days = Math.trunc(numberOf(question.request.days))
  // Written as a negation so that NaN, which fails every comparison, is refused too.
  if (!(days >= 1 && days <= 3650)) throw new Error('Informe entre 1 e 3650 dias sem venda.')
  const { scope } = question
  const lying = lyingSince(question, days)
  refuseTooMany(lying.size, 'Peça mais dias sem venda para consultar sem cortar resultados.')
  const ids = goodsWhere('id IN (SELECT value FROM json_each(@ids))', { ids: JSON.stringify([...lying.keys()]) })
  // The last sale found over the whole history replaces that of the period. Sorting is stable, so
  // products with equal days stay in order of name.
  const rows = goodsOf(ids, soldGoods(question))
    .map(goods => ({ ...goods, ...lying.get(goods.product_id)! }))
    .sort((one, other) => other.days_without - one.days_without)
  return answerOf({
    columns: [
      ...goodsColumns,
      { key: 'days_without', label: 'Dias sem venda', type: 'number' },
      { key: 'sale_history', label: 'Histórico' },
    ],
    rows,
    selectedFilters: [
      {
        label: 'Sem venda',
        value: `Pelo menos ${days} dias até ${scope.end}; com saldo positivo hoje. Sem histórico completo, “nunca vendido” refere-se à base local.`,
      },
      quantitiesFilter,
    ],
  })
}

/**
 * An empty last sale means that none was found.
 */
type Lying = { last_sale: string; days_without: number; sale_history: string }

/** First only what says how long: there may be 50,000 products, and few of them lie. */
function lyingSince({ scope }: Question, days: number): Map<number, Lying> {
  // For 60 days up to 2026-07-31 this is 2026-06-01: a sale on that day still lets a product
  // count, one from the 2nd of June on rules it out.
  const latest = shiftDate(scope.end, -days)
  const sells = new Set<number>()
  eachSale({ ...scope, start: shiftDate(latest, 1) }, { columns: 'i.product_id', lines: 'all' }, (id: number) => {
    sells.add(id)
  })
  const others = new Map<number, string>()
  const take = (id: number, created: string) => {
    if (!sells.has(id)) others.set(id, created)
  }
  eachRow(state.db, 'id, SUBSTR(created_at, 1, 10)', 'FROM products WHERE active = 1 AND stock > 0', {}, take)
  // The early start takes in the whole history, but only for products without a recent sale.
  const lastDays = lastSoldOn({ ...scope, start: '1900-01-01' }, [...others.keys()])
  const lying = new Map<number, Lying>()
  for (const [id, created] of others) {
    const last_sale = lastDays.get(id) ?? ''
    const since = last_sale || created
    // A product created after that day hasn't lain long enough, even if it never sold; without a
    // valid day there is nothing to count from.
    if (since > latest || !calendarDay(since)) continue
    const sale_history = last_sale ? 'Última venda registrada' : 'Nunca vendido nesta base'
    lying.set(id, { last_sale, days_without: daysFromTo(since, scope.end), sale_history })
  }
  return lying
}

function lastSoldOn(scope: ReportScope, lines: readonly number[]): Map<number, string> {
  const last = new Map<number, string>()
  eachSale(scope, { columns: `i.product_id, ${saleSql.day}`, lines }, (id: number, day: string) => {
    // ISO days compare as text, so the sales may come in any order.
    if (day > (last.get(id) ?? '')) last.set(id, day)
  })
  return last
}
