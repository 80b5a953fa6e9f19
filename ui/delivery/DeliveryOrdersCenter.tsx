/*
 * Joins the order list of all channels with a side column for one order. `useOrders` holds
 * filters, page and answer; `useOpenedOrder` holds the row opened from that list, while an order
 * picked in a marketplace panel lives in separate state because the list may not contain it. From
 * these two the render chooses the marketplace view, the plain order column or, with nothing
 * chosen, a summary. Changes made in a column start a reload of the list.
 */
import '../../assets/styles/office.css'
import './delivery.css'
import { useMemo, useRef, useState } from 'react'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../common/fields'
import { operatorHasPermission } from '../../common/people/roles'
import { isOrderPaid } from '../../common/selling/order-steps'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { moneyText } from '../shell/kit/fields/money-text'
import { Head } from '../shell/kit/figures/Head'
import { Pagination } from '../shell/kit/lists/Pagination'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { Notice } from '../shell/kit/notices/Notice'
import { useShell } from '../shell/layout/shell'
import { labelOf } from '../shell/words/labels'
import { onlineOrderChannelLabels } from '../shell/words/orders/labels'
import { onShopClock } from '../shell/words/shop-clock'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { MarketplaceChannels } from './marketplaces/MarketplaceChannels'
import { type SoughtOrder, soughtOf } from './marketplaces/marketplace'
import { MarketplaceOrder } from './marketplaces/order/MarketplaceOrder'
import { ChannelTotals } from './orders/ChannelTotals'
import { OrderColumn } from './orders/OrderColumn'
import { OrdersTable } from './orders/OrdersTable'
import { OrdersTools } from './orders/OrdersTools'
import { isFinished, totalOf, waitsForShop } from './orders/order'
import { useOpenedOrder } from './orders/use-opened-order'
import { type OrderList, useOrders } from './orders/use-orders'

/**
 * Only told to the pagination; the number of pages comes from the answer and is not worked out
 * from this.
 */
const pageSize = 20

/** The orders of all channels in one place: what waits for the shop, and one of them with its next step. */
export function DeliveryOrdersCenter({
  initialChannel,
  reports,
}: {
  initialChannel: '' | 'ifood' | '99food'
  /** The screen is opened for the totals. */
  reports: boolean
}) {
  // The report permission is passed to the order query and to the marketplace views, and it also
  // decides below whether there are channel totals at all.
  const { operator } = useShell('operator')
  const canReport = operatorHasPermission(operator, 'reports')
  const list = useOrders(initialChannel, canReport)
  const { filters, found } = list
  // Stays undefined until the first answer, which is how the table is told of no rows yet instead
  // of an empty list. The memo keeps the same array until another answer arrives.
  const rows = useMemo(() => found && listOf(found.rows), [found])
  const { order, open, reread, close } = useOpenedOrder(rows ?? [])
  // Chosen among those that the marketplace itself lists, which need not stand in this list.
  const [ofMarketplace, setOfMarketplace] = useState<SoughtOrder>()
  // An opened row goes before one picked in a marketplace panel. If the row belongs to a channel
  // without a marketplace, `soughtOf` gives undefined and the plain order column is shown.
  const sought = order ? soughtOf(order) : ofMarketplace
  // Both choices have to go: with only the row closed, an order picked earlier in a marketplace
  // panel would come up in its place.
  const leave = () => {
    setOfMarketplace(undefined)
    close()
  }
  /** It shows at once, with a network or without; the list follows the cloud. */
  const changed = () => {
    // The reload is started but its result is not handed on; the caller gets what rereading the
    // open order returns, or undefined when none is open.
    list.reload()
    return order && reread(order)
  }
  const search = useRef<HTMLInputElement>(null)
  // Shared by the key handling and whichever order column is shown, so the shortcut for the next
  // step finds the button of the current order.
  const corner = useRef<HTMLButtonElement>(null)
  // An answer that tells of zero pages still counts as one, so the page shown below is not pushed
  // down to 0.
  const pages = Math.max(1, numberOf(found?.pages))
  useListKeys({ search, next: corner, turn: { page: filters.page, pages, go: list.turn }, onClear: leave })
  useSearchFocus([found, order], search)

  // Without the permission this is empty, and then `totals` is false and renders nothing. With a
  // channel filter only that channel's entry remains.
  const channels = canReport
    ? listOf(found?.channels).filter(({ channel }) => !filters.channel || channel === filters.channel)
    : []
  const channelName = labelOf(onlineOrderChannelLabels, filters.channel)
  // The report title wins over a chosen channel; a filter without a label gets the general title.
  const title = reports ? 'Relatórios por canal' : channelName ? `Pedidos • ${channelName}` : 'Central de pedidos'
  // Built once and placed by `reports`: above the table when the screen is for totals, otherwise
  // in the summary beside it.
  const totals = channels.length > 0 && <ChannelTotals channels={channels} />
  return (
    <main className="split office with-sum">
      <div className="work listing delivery-list">
        <OrdersTools list={list} field={search} reports={reports} />
        <div className="tools delivery-standing">
          <p className="quiet caption" role="status">
            {standing(list)}
          </p>
          <MarketplaceChannels
            channel={filters.channel}
            canReport={canReport}
            onOpen={order => {
              // The opened row has to be closed too, since it goes before the marketplace's order
              // and would keep it hidden.
              close()
              setOfMarketplace(order)
            }}
          />
        </div>
        <Notice type="error">
          {found && list.error && `${list.error} Exibindo a última consulta. Os dados podem ter mudado.`}
        </Notice>
        {reports && totals}
        {!found && list.error ? (
          <RequestFailed error={list.error} onRetry={list.reload} />
        ) : (
          <OrdersTable orders={rows} busy={!found} chosen={idOf(order?.id)} channel={filters.channel} onOpen={open} />
        )}
        <footer className="foot">
          {pages === 1 && <Sums orders={rows ?? []} />}
          <Pagination
            page={Math.min(filters.page, pages)}
            pages={pages}
            total={numberOf(found?.total)}
            pageSize={pageSize}
            loading={!found && list.loading}
            onPage={list.turn}
          />
        </footer>
      </div>
      {sought ? (
        <MarketplaceOrder
          key={`${sought.provider} ${sought.number}`}
          sought={sought}
          canReport={canReport}
          corner={corner}
          onClose={leave}
          onChanged={list.reload}
        >
          {order && <OrderColumn order={order} corner={corner} onClose={leave} onChanged={changed} />}
        </MarketplaceOrder>
      ) : order ? (
        <OrderColumn key={idOf(order.id)} order={order} corner={corner} onClose={leave} onChanged={changed} />
      ) : (
        <>
          <section className="aside" aria-label="Resumo dos pedidos">
            <Head
              above="OPERAÇÃO DELIVERY"
              title={title}
              below="Origem, pagamento e entrega organizados no mesmo lugar."
            />
            {!reports && totals}
          </section>
          <NextStep shortcut="Ctrl+Enter" hint="Escolha um pedido na lista" disabled>
            Ver pedido
          </NextStep>
        </>
      )}
    </main>
  )
}

function standing({ loading, found }: OrderList): string {
  // A refresh under way is told first, even while older rows are still on display.
  if (loading) return 'Atualizando…'
  const at = onShopClock(textOf(found?.updatedAt))
  if (!found) return 'Carregando pedidos…'
  // An unreadable time is left out: "Atualizado • atualização automática".
  const time = Number.isNaN(at.getTime()) ? '' : ` às ${at.toLocaleTimeString('pt-BR')}`
  return `Atualizado${time} • atualização automática`
}

/** Of all that are listed; of a single page among several they would say nothing. */
function Sums({ orders }: { orders: readonly Fields[] }) {
  // Waiting and finished orders are both taken from the whole to get those under way: of 10 orders
  // with 3 waiting and 4 finished, 3 remain. An order that matched both tests would be subtracted
  // twice.
  const waiting = orders.filter(waitsForShop)
  const over = orders.filter(isFinished)
  // Delivery does not settle a debt: a delivered order that is unpaid still counts here, while an
  // unpaid one that was cancelled, refunded, failed or rejected does not.
  const owed = orders.filter(
    order => !isOrderPaid(order) && !['cancelled', 'refunded', 'failed', 'rejected'].includes(textOf(order.status)),
  )
  // The first three are counts, the last is money as text. The names serve as React keys and must
  // differ.
  const sums = [
    ['Esperam por você', waiting.length],
    ['Em andamento', orders.length - waiting.length - over.length],
    ['Entregues', orders.filter(({ status }) => status === 'delivered' || status === 'completed').length],
    ['A receber', moneyText(owed.reduce((sum, order) => sum + totalOf(order), 0))],
  ]
  return (
    <dl>
      {sums.map(([name, figure]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{figure}</dd>
        </div>
      ))}
    </dl>
  )
}
