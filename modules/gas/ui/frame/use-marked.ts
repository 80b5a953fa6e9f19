import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import type { DeliveryOverview } from '../../main/records'
import { newest, type Order } from '../orders/order'

/** The orders that are to leave together. They stay ticked on other pages and under other filters, as long as they wait. */
export function useMarked(found: DeliveryOverview | undefined) {
  const [marked, setMarked] = useState<readonly Order[]>([])
  const listed = new Map(found?.rows.map(row => [row.id, row]))
  const orders = marked.map(order => newest(order, listed.get(order.id))!).filter(({ status }) => status === 'waiting')
  return {
    orders,
    mark(ids: ReadonlySet<number>) {
      const known = new Map([...listed, ...orders.map(order => [order.id, order] as const)])
      setMarked([...ids].flatMap(id => known.get(id) ?? []))
    },
    /** Something became of one of them: all are shown as they are now. */
    async reread(): Promise<void> {
      const now = await Promise.all(
        orders.map(order => rendererApi.invoke('gas:detail', { id: order.id }).catch(() => order)),
      )
      setMarked(before =>
        before.map(
          order =>
            newest(
              order,
              now.find(({ id }) => id === order.id),
            )!,
        ),
      )
    },
  }
}
