import { useRef, useState } from 'react'
import { batchRequests } from '../../../../ui/catalog/products/tools/batch-requests'
import { rendererApi } from '../../../../ui/shell/client'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { Deliveries } from '../frame/use-deliveries'
import type { Order } from './order'

/** Who takes these orders along. A driver who was chosen for others is not chosen for them. */
export function useSendOut(screen: Deliveries, orders: readonly Order[]) {
  const { found, run, marked, list } = screen
  const several = marked.orders.length > 0
  const place = several ? 'marked' : String(orders[0]?.id ?? '')
  const [plan, setPlan] = useState({ place, driverId: 0, notes: '' })
  const { driverId, notes } = plan.place === place ? plan : { driverId: 0, notes: '' }
  // The same orders sent once more, after an answer that was lost, leave once.
  const [requestOf] = useState(batchRequests)
  const field = useRef<HTMLSelectElement>(null)
  const driver = found?.drivers.find(({ id, active }) => id === driverId && active === 1)

  return {
    orders,
    driver,
    notes,
    field,
    set: (change: { driverId?: number; notes?: string }) => setPlan({ place, driverId, notes, ...change }),
    /** Without a driver it leads to the field for one. */
    async send(): Promise<void> {
      if (!driver) return field.current?.focus()
      const leaving = orders.map(({ id, version }) => ({ id, version }))
      const request = { driverId, notes, orders: leaving }
      const route = await run('dispatch', () =>
        rendererApi.invoke('gas:dispatch', { ...request, requestId: requestOf(request) }),
      )
      list.load()
      if (!route) return marked.reread()
      requestOf.done()
      setPlan({ place: '', driverId: 0, notes: '' })
      marked.mark(new Set())
      screen.choose(undefined)
      screen.setRoute(route)
      notify(`Saída #${route.id} registrada com ${route.orders.length} pedido(s).`)
    },
  }
}

export type SendOut = ReturnType<typeof useSendOut>
