/*
 * Puts the list of orders next to one column and decides which column that is: marked orders
 * first, then a route, then a single order, otherwise the resting view. The same ranking decides
 * what the clear key takes away. The search ref and the corner ref are made here and handed down,
 * so the keys reach the field and whichever next step is on screen.
 */
import { useRef } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { usePartKeys } from '../frame/keys'
import { Resting } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'
import { RouteColumn } from '../routes/RouteColumn'
import { Counts } from './Counts'
import { MarkedOrders } from './MarkedOrders'
import { OrderColumn } from './OrderColumn'
import { OrdersTable } from './OrdersTable'
import { OrdersTools } from './OrdersTools'
import { isPaid } from './order'
import { useSendOut } from './use-send-out'

/** What waits for the shop comes first. Beside it one order with its next step, or those that leave together. */
export function OrdersPart({ screen }: { screen: Deliveries }) {
  const { list, found, order, route, marked } = screen
  const { query, ask, loading } = list
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  // A single mark is enough to replace the open order or route with the marked ones.
  const several = marked.orders.length > 0
  // A waiting order can leave if it is paid at the door or has been paid already. One with timing
  // 'now' that is still unpaid gives false, gets no `sendOut` below, and its next step becomes
  // receiving.
  const waits = order?.status === 'waiting' && (order.payment_timing === 'delivery' || isPaid(order))
  // Called on each render, as hooks must be, with an empty list when nothing can leave. Marked
  // orders take precedence over the open one, so both are never sent together.
  const sendOut = useSendOut(screen, several ? marked.orders : order && waits ? [order] : [])

  // Must follow the same ranking as the columns below, or the key would clear something that is
  // not in view. With nothing open it is undefined.
  const clear = several
    ? () => marked.mark(new Set())
    : route
      ? () => screen.setRoute(undefined)
      : order && (() => screen.choose(undefined))
  // Only one column is rendered at a time and attaches its button to `corner`, so `next` needs no
  // knowledge of which it is. Turning pages asks through the same `ask` as the pagination.
  usePartKeys(screen, {
    search,
    next: corner,
    turn: { page: query.page, pages: list.pages, go: page => ask({ page }) },
    onClear: clear,
  })
  useSearchFocus([found, order, several, route], search)

  // In this state the corner already offers a new order, so the tools get no `onNew` and leave out
  // their own button.
  const isResting = !several && !route && !order
  return (
    <>
      <div className="work listing">
        <OrdersTools screen={screen} field={search} onNew={isResting ? undefined : () => screen.newOrder()} />
        {!found && list.error ? (
          <RequestFailed error={list.error} onRetry={list.load} />
        ) : (
          <OrdersTable screen={screen} chosen={several || route ? 0 : (order?.id ?? 0)} />
        )}
        <footer className="foot">
          <Counts screen={screen} />
          <Pagination
            page={query.page}
            pages={list.pages}
            total={list.total}
            pageSize={query.pageSize}
            loading={loading && !found}
            onPage={page => ask({ page })}
          />
        </footer>
      </div>
      {several ? (
        <MarkedOrders screen={screen} sendOut={sendOut} corner={corner} />
      ) : route ? (
        <RouteColumn screen={screen} route={route} corner={corner} />
      ) : order ? (
        <OrderColumn
          key={order.id}
          screen={screen}
          order={order}
          sendOut={waits ? sendOut : undefined}
          corner={corner}
        />
      ) : (
        <>
          <Resting screen={screen}>
            {!found && !list.error && <p role="status">Carregando pedidos e entregadores…</p>}
          </Resting>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => screen.newOrder()}>
            Novo pedido
          </NextStep>
        </>
      )}
    </>
  )
}
