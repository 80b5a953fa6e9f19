import type { ReportResult } from '../../../../common/reports/result'
import { shownOf } from '../figures'
import { goodsColumns, goodsOf, goodsWhere, quantitiesFilter } from './goods'
import { answerOf, hoursFilter, mostRecords, type Question } from './question'
import { soldGoods } from './sold-goods'

/** What sold, the most of it first. */
export function bestAsked(question: Question): ReportResult {
  const sold = soldGoods(question)
  const best = [...sold]
    .filter(([, { quantity }]) => quantity > 0)
    .sort(([, one], [, other]) => other.quantity - one.quantity || other.revenue - one.revenue)
  return answerOf({
    columns: goodsColumns,
    rows: goodsOf(
      best.map(([id]) => id),
      sold,
      'p.active = 1',
    ),
    selectedFilters: [...hoursFilter(question), quantitiesFilter],
  })
}

/** Everything that is for sale, what sold least first. A large shop sees that end of its catalog: no period shortens it. */
export function leastAsked(question: Question): ReportResult {
  const sold = soldGoods(question)
  const quantityOf = (id: number) => sold.get(id)?.quantity ?? 0
  const least = goodsWhere('active = 1').sort((one, other) => quantityOf(one) - quantityOf(other))
  return answerOf({
    columns: goodsColumns,
    rows: goodsOf(least.slice(0, mostRecords), sold),
    selectedFilters: [
      ...hoursFilter(question),
      quantitiesFilter,
      ...shownOf(mostRecords, least.length, 'produtos', 'shown'),
    ],
  })
}
