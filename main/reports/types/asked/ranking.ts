import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { goodsColumns, goodsWhere, quantitiesFilter, withSales } from './goods'
import { answerOf, hoursFilter, type Question, refuseTooMany } from './question'
import { soldGoods } from './sold-goods'

/** What sold, the most of it first. */
export function bestAsked(question: Question): ReportResult {
  const sold = soldGoods(question)
  for (const [id, { quantity }] of sold) if (!(quantity > 0)) sold.delete(id)
  const rows = goodsWhere('p.active = 1 AND p.id IN (SELECT value FROM json_each(@ids))', {
    ids: JSON.stringify([...sold.keys()]),
  }).map(goods => withSales(goods, sold.get(goods.product_id)))
  return answerOf({
    columns: goodsColumns,
    rows: rows.sort((one, other) => other.quantity - one.quantity || other.revenue - one.revenue),
    selectedFilters: [...hoursFilter(question), quantitiesFilter],
  })
}

/** Everything that is for sale, what sold least first. */
export function leastAsked(question: Question): ReportResult {
  const count = statement<{ count: number }>(state.db, 'SELECT COUNT(*) AS count FROM products WHERE active = 1').get()!
  refuseTooMany(count.count, 'Consulte os produtos de um fornecedor de cada vez.')
  const sold = soldGoods(question)
  return answerOf({
    columns: goodsColumns,
    rows: goodsWhere('p.active = 1')
      .map(goods => withSales(goods, sold.get(goods.product_id)))
      .sort((one, other) => one.quantity - other.quantity),
    selectedFilters: [...hoursFilter(question), quantitiesFilter],
  })
}
