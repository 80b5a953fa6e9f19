/*
 * Lists and adds up a company's orders, and sends drivers out with them. Apart from the plain list
 * of runs, the reading routes start in ordersOf, which narrows the orders by day and channel
 * before they are counted, summed or paged. The one route that writes puts the orders of a run on
 * their way and notes the driver's name on them, which the driver report later groups by.
 */
import { grouped } from '../../../common/grouped'
import { type CompanyRoutes, number, pageOf, Refusal, text } from '../../ask'
import type { Company, Json } from '../../state'
import { changeOrder, findOrder, isOver, isPaid, type StoreOrder, searchedText, storeOf } from './store'

const cents = (orders: readonly StoreOrder[]) => orders.reduce((sum, order) => sum + order.total_cents, 0)
/**
 * An order with one of these four statuses is no sale: sumsBy leaves it out of its money and rows,
 * and the top products skip its lines.
 */
const isValid = ({ status }: StoreOrder) => !['cancelled', 'refunded', 'failed', 'rejected'].includes(status)

const channels = ['site', 'ifood', '99food', 'other']
const channelOf = ({ order_source: source }: StoreOrder) => (channels.includes(source) ? source : 'other')

function ordersOf(company: Company, query: URLSearchParams): StoreOrder[] {
  const [from, to, channel] = ['from', 'to', 'channel'].map(name => text(query.get(name))) as [string, string, string]
  return storeOf(company).orders.filter(order => {
    // Days are compared as text, which gives the right order only for year-first dates with padded
    // months and days. Both ends belong to the range, and an empty one leaves that side open.
    const day = order.created_at.slice(0, 10)
    return (!from || day >= from) && (!to || day <= to) && (!channel || channelOf(order) === channel)
  })
}

function sumsBy(orders: readonly StoreOrder[], keyOf: (order: StoreOrder) => string) {
  const rows = grouped(orders.filter(isValid), keyOf).map(([name, some]) => ({
    ...{ name, orders_count: some.length, total_cents: cents(some), paid_cents: cents(some.filter(isPaid)) },
  }))
  // The rows count valid orders only, while the summary counts the others too: of three orders of
  // 1000 cents, one of them cancelled, the rows count 2 and the summary 3, and both add up to
  // 2000.
  return { ok: true, rows, summary: { orders_count: orders.length, total_cents: cents(orders.filter(isValid)) } }
}

const byDriver = (order: StoreOrder) => text(order.driver_name) || 'Sem entregador'

const dashboard = (company: Company, query: URLSearchParams) => {
  // The filter makes a new array, so the reverse below puts the latest order first without turning
  // the store's own list around.
  const rows = ordersOf(company, query).filter(({ fulfillment }) => fulfillment === 'delivery')
  return { ok: true, rows: rows.reverse(), stats: { pending: rows.filter(order => !isOver(order)).length } }
}

/** What the shop asks about its orders: lists and sums of those that there are. */
export const storeReportRoutes: CompanyRoutes = {
  'GET /api/storefront/delivery-dashboard': ({ company, query }) => dashboard(company, query),
  'GET /api/storefront/delivery-runs': ({ company }) => ({ ok: true, rows: storeOf(company).runs }),
  'POST /api/storefront/delivery-runs': ({ company, body }) => {
    const store = storeOf(company)
    const driver = store.lists['delivery-drivers']?.find(({ id }) => number(id) === number(body.driverId))
    const ids = Array.isArray(body.orderIds) ? body.orderIds : []
    if (!driver || ids.length === 0) throw new Refusal(422, 'Escolha o entregador e os pedidos da rota.')
    // Every order is looked up before the first is changed, so an unknown id refuses the whole run
    // with nothing written.
    const orders = ids.map(id => findOrder(company, id))
    const run: Json = { id: store.runs.length + 1, driver_name: driver.name, order_ids: ids, status: 'on_route' }
    for (const order of orders)
      changeOrder(company, order, { status: 'out_for_delivery', driver_id: driver.id, driver_name: driver.name })
    store.runs.push(run)
    return { ok: true, run }
  },
  'GET /api/storefront/driver-report': ({ company, query }) => sumsBy(ordersOf(company, query), byDriver),
  'GET /api/storefront/channel-report': ({ company, query }) => sumsBy(ordersOf(company, query), channelOf),
  'GET /api/storefront/collections-report': ({ company, query }) =>
    sumsBy(ordersOf(company, query).filter(isPaid), order => text(order.payment_method) || 'Não informado'),
  'GET /api/storefront/analytics': ({ company, query }) => {
    const lines = ordersOf(company, query)
      .filter(isValid)
      .flatMap(({ items }) => items)
    // Lines with the same name count as one product: 2 in one order and 3 in another make 5.
    const topProducts = grouped(lines, ({ item_name }) => text(item_name))
      .map(([name, some]) => ({ name, quantity: some.reduce((sum, { quantity }) => sum + number(quantity), 0) }))
      .sort((one, other) => other.quantity - one.quantity)
    const none = { rows: [] }
    return { ok: true, topProducts, reviews: none, requests: none, collections: none }
  },
  'GET /api/storefront/channels428': ({ company, query }) => {
    const all = ordersOf(company, query)
    const [status, search] = [text(query.get('status')), text(query.get('search')).toLowerCase()]
    // The channel sums below are made from all and not from found, so status and search narrow the
    // list but not the sums.
    const found = all.filter(order => (!status || order.status === status) && searchedText(order).includes(search))
    return {
      ...{ ok: true, ...pageOf(found.reverse(), query), total: found.length, updatedAt: new Date().toISOString() },
      ...(query.get('report') === '1' && { channels: channels.map(channel => channelSums(channel, all)) }),
    }
  },
}

/**
 * A channel with one order of 5000 cents paid, one of 3000 unpaid and one of 2000 refunded has 3
 * orders, 8000 ordered, 5000 paid and 2000 refunded; the refunded one is not in the cancelled
 * count.
 */
function channelSums(channel: string, orders: readonly StoreOrder[]) {
  const own = orders.filter(order => channelOf(order) === channel)
  const valid = own.filter(isValid)
  return {
    ...{ channel, orders_count: own.length, ordered_cents: cents(valid), paid_cents: cents(valid.filter(isPaid)) },
    cancelled_count: own.filter(({ status }) => ['cancelled', 'rejected', 'failed'].includes(status)).length,
    refunded_cents: cents(own.filter(({ status }) => status === 'refunded')),
  }
}
