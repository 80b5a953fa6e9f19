import type { ReportScope } from '../../../../common/reports/request'
import { eachSale, type SalesQuery } from '../net-sales'

export type Bought = {
  purchases: number
  total: number
  last_purchase: string
  /** What the customer was called at a sale. */
  customer_name: string
}

/** What each customer bought in the sales that count, and among them in those that `narrowed` leaves. */
export function boughtBy(
  scope: ReportScope,
  narrowed: (query: SalesQuery) => SalesQuery = query => query,
): Map<number, Bought> {
  const buyers = new Map<number, Bought>()
  const take = (id: number, total: number, at: string, name: string | null) => {
    const buyer = buyers.get(id) ?? { purchases: 0, total: 0, last_purchase: '', customer_name: '' }
    buyers.set(id, buyer)
    buyer.purchases++
    buyer.total += total
    buyer.customer_name ||= name ?? ''
    if (at > buyer.last_purchase) buyer.last_purchase = at
  }
  const columns = 's.customer_id, s.total, s.created_at, s.customer_name'
  eachSale(scope, narrowed({ columns, where: 's.customer_id > 0' }), take)
  return buyers
}
