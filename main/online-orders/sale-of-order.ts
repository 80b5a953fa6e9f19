import { type Fields, idOf, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { howCalledOff, isOfMarketplace } from '../../common/selling/order-steps'
import { withHostCopy } from '../database/schema/history-names'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { SaleRow } from '../sale/store/store-sale'
import { inboxRow } from './inbox'
import { normalizeOrder } from './order'

/** By this name sales know what they charged. */
export const orderPart = 'Pedido online'

/** A sale that charged an order, at whichever register this computer knows of. */
export type OrderSale = { id: number; number: string; sync_uuid: string; created_at: string; till: string | null }

export type OrderPayment = {
  /** "site" is whoever takes money outside the tills: the store's page, a marketplace, a driver. */
  by: 'own sale' | 'another till' | 'site'
  /** Missing where the order alone tells of it: only the Host has the sales of all. */
  sale?: OrderSale
  /** Who took the money, by name, as far as the order says it. */
  collector: string
  /** It was only marked as received, by mistake now and then, or went back with its sale: it holds no order. */
  holdsNothing?: boolean
}

/** One of an order's sales, which is looked at by itself: what else charged the order? */
export type ChargingSale = Pick<SaleRow, 'id' | 'operator_name' | 'sync_uuid'>

type Asked = {
  /** A sale that doesn't count, and neither does what it told. */
  besides?: ChargingSale
  /** What the cloud says at this moment. */
  order?: Fields
}

/**
 * Who has paid an order: its sales, own ones before others, or what the order says where none is known. Nobody, while it
 * waits for its money. Whoever charges it, stores or takes back its sale or issues its note asks here.
 */
export function paymentsOf(orderId: unknown, { besides, order = storedOrder(orderId) }: Asked = {}): OrderPayment[] {
  const sales = salesOf(orderId).filter(({ id }) => id !== besides?.id)
  if (sales.length) return sales.map(sale => ({ by: sale.id > 0 ? 'own sale' : 'another till', sale, collector: '' }))
  if (normalizeOrder(order).collection_status !== 'paid') return []
  const collector = textOf(order.payment_collected_by)
  if (order.payment_collected_channel !== 'caixa')
    return [{ by: 'site', collector, holdsNothing: collector !== '' && !isOfMarketplace(order) }]
  const isKnown = isKnownMoney(orderId, besides ?? nobodysSale, order)
  if (besides && isKnown) return []
  return [{ by: 'another till', collector, holdsNothing: isKnown || order.payment_collected_sale_id === '' }]
}

/** Beside it, money is known where it went back with its sale. */
const nobodysSale: ChargingSale = { id: 0, operator_name: '', sync_uuid: '' }

/**
 * What a sale itself has told of its money proves no other one, and neither does what went back since. Clouds that don't
 * repeat the sale know the collector's name.
 */
export function isKnownMoney(orderId: unknown, { sync_uuid, operator_name }: ChargingSale, order: Fields): boolean {
  const [sale, collector] = [textOf(order.payment_collected_sale_id), textOf(order.payment_collected_by)]
  if (sale ? sale === sync_uuid : !collector || collector === operator_name) return true
  return (
    statement(
      state.db,
      `SELECT 1 FROM ${withHostCopy('sales')} WHERE online_order_id = @order AND NOT (${charging})
         AND IIF(@sale = '', operator_name = @collector, sync_uuid = @sale)`,
    ).get({ order: String(idOf(orderId)), sale, collector }) !== undefined
  )
}

/** The payment that holds an order: a sale, or what the site was paid. */
export const holdingPayment = (orderId: unknown): OrderPayment | undefined =>
  paymentsOf(orderId).find(({ holdsNothing }) => !holdsNothing)

const storedOrder = (orderId: unknown): Fields => storedRecord(inboxRow(idOf(orderId))?.order_json)

/** The same for whoever is at the till. */
export const alreadyPaid = (orderId: unknown, payment: OrderPayment): string =>
  `O pedido ${inboxRow(idOf(orderId))?.order_number ?? orderId} já estava pago ${howPaid(payment)}.`

/** Nobody gets the order any more; empty while somebody does. */
export function calledOff(orderId: unknown, order = storedOrder(orderId)): string {
  const how = howCalledOff(normalizeOrder(order))
  return how && `O pedido ${inboxRow(idOf(orderId))?.order_number ?? orderId} foi ${how}.`
}

function howPaid({ by, sale, collector }: OrderPayment): string {
  if (sale) return `pela venda ${sale.number}`
  if (!collector) return by === 'site' ? 'pela internet' : 'em outro caixa'
  return `${by === 'site' ? 'fora do caixa' : 'no caixa'} (recebido por ${collector})`
}

/** A sale that was taken back charges nothing: its order waits for its payment again. */
export const charging = "online_order_id <> '' AND status NOT IN ('cancelled', 'refunded')"

function salesOf(orderId: unknown): OrderSale[] {
  const id = idOf(orderId)
  if (!id) return []
  return statement<OrderSale>(
    state.db,
    `SELECT id, number, sync_uuid, created_at, origin_device_name AS till FROM ${withHostCopy('sales')}
     WHERE online_order_id = ? AND ${charging} ORDER BY id DESC`,
  ).all(String(id))
}

/** The numbers of all orders that were charged, as a query. Tables and marketplaces write names of their own there. */
export const chargedOrders = `SELECT DISTINCT CAST(online_order_id AS INTEGER) FROM ${withHostCopy('sales')}
  WHERE ${charging} AND online_order_id NOT GLOB '*[^0-9]*' AND online_order_id NOT GLOB '0*'`

/** The same, lowest first. Their goods have left the stock with their sales. */
export const chargedOrderIds = (): number[] => statement<number>(state.db, `${chargedOrders} ORDER BY 1`).pluck().all()
