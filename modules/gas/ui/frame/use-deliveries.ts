import { useEffect, useRef, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { idOf } from '../../../../common/fields'
import { rendererApi } from '../../../../ui/shell/client'
import type { ListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../ui/shell/use-run'
import type { DeliveryDriver, DeliveryRouteDetail } from '../../main/records'
import type { DeliveriesScreenProps, DeliveriesTab } from '../DeliveriesScreen'
import type { Order } from '../orders/order'
import { queueDelivery526 } from '../till/queue'
import { useMarked } from './use-marked'
import { useOrder } from './use-order'
import { useOverview } from './use-overview'

/** What lies over the screen: a step of the order beside the list, or somebody's record. */
export type Layer =
  | { kind: 'receive'; completes: boolean }
  | { kind: 'cancel' | 'address' | 'edit' }
  | { kind: 'driver'; driver?: DeliveryDriver; onSaved?(driver: DeliveryDriver): void }
  | { kind: 'customer'; customer: Fields; onSaved(customer: Fields): void }

type Step = {
  /** What the step is decided by. Whatever else became of the order meanwhile doesn't refuse it. */
  looksAt(order: Order): unknown
  send(version: number): Promise<Order>
  told(order: Order): string
}

/** All that the parts of the screen share. */
export function useDeliveries({
  initialTab = 'orders',
  initialOrderId,
  initialCustomer,
  embedded = false,
  onNewOrder,
}: DeliveriesScreenProps) {
  const { busy, run, failure } = useRun()
  // Nobody waits for a printer, and a round's sheet not for an order's ticket.
  const ticket = useRun()
  const sheet = useRun()
  const list = useOverview(busy !== '')
  const beside = useOrder(list.found)
  const marked = useMarked(list.found)
  const [tab, setTab] = useState<DeliveriesTab>(initialTab)
  const [route, setRoute] = useState<DeliveryRouteDetail>()
  const [layer, setLayer] = useState<Layer>()
  const keys = useRef<ListKeys>({})

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each order that the screen is opened for.
  useEffect(() => {
    if (initialOrderId) showOrder(initialOrderId)
  }, [initialOrderId])

  function show(next: DeliveriesTab) {
    setTab(next)
    setRoute(undefined)
  }
  function choose(order: Order | undefined) {
    setRoute(undefined)
    beside.choose(order)
  }
  function showOrder(id: number) {
    show('orders')
    marked.mark(new Set())
    return beside.open(id)
  }

  return {
    ...{ list, busy, run, failure, tab, show, embedded, keys, marked, initialCustomer },
    found: list.found,
    order: beside.order,
    choose,
    showOrder,
    route,
    setRoute,
    layer,
    openLayer: setLayer,
    closeLayer: () => setLayer(undefined),

    /** One step of an order. What became of it shows at once, also when the step was refused. */
    async step(name: string, seen: Order, { looksAt, send, told }: Step) {
      const { id } = seen
      const done = await run(name, async () => {
        const now = await rendererApi.invoke('gas:detail', { id })
        const isSame = JSON.stringify(looksAt(now)) === JSON.stringify(looksAt(seen))
        return send(isSame ? now.version : seen.version)
      })
      if (!done) {
        beside.reread(id)
        return undefined
      }
      choose(done)
      setLayer(undefined)
      notify(told(done))
      list.load()
      return done
    },

    printing: { ticket: ticket.busy !== '', sheet: sheet.busy !== '' },
    print: (id: number, copy: 'driver' | 'customer') =>
      ticket.run('print', async () => {
        const { savedAs } = await rendererApi.invoke('gas:print', { id, copy })
        if (savedAs) notify(`Sem impressora: comprovante salvo como ${savedAs}.`, 'info')
        else notify('Comprovante enviado à impressora configurada.')
      }),
    printRoute: (id: number) =>
      sheet.run('print', async () => {
        const { savedAs } = await rendererApi.invoke('gas:printRoute', { id })
        if (savedAs) notify(`Sem impressora: relação da saída salva como ${savedAs}.`, 'info')
        else notify('Relação da saída enviada à impressora.')
      }),

    newOrder(customer?: Fields) {
      if (busy) return
      const known = idOf(customer?.id) ? customer : undefined
      if (onNewOrder) onNewOrder(known)
      else queueDelivery526(known)
    },
  }
}

export type Deliveries = ReturnType<typeof useDeliveries>
