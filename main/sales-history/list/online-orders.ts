/*
 * Reads the orders of the online shop in the shapes that the sales list uses for its own sales.
 * One filter becomes one WHERE clause, shared by the figures per day and by the keys, so that the
 * counted orders are the same ones that can be paged through. The caller first asks whether the
 * filter admits orders at all, then takes figures, then keys, and last the full rows for the keys
 * on the page. Ids carry the prefix 'online:', which makes them texts and sets them apart from the
 * numeric ids of sales.
 */
import type { Fields } from '../../../common/fields'
import type { Db } from '../../database/connection'
import type { onlineOrderInbox } from '../../database/schema/storefront'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { chargedOrders } from '../../online-orders/sale-of-order'
import type { DayFigures } from './figures'
import type { Matching } from './local-filter'
import type { SalesFilter } from './query'
import { listed, paidStates, quoted } from './states'
import type { SaleListRow } from './types'

type OrderRow = RowOf<typeof onlineOrderInbox>

/** An order belongs to no register and to nobody at a till: who asks for those sees none. */
export const includesOnlineOrders = (filter: SalesFilter): boolean =>
  filter.source !== 'pdv' &&
  !filter.operatorId &&
  !filter.cashSessionId &&
  !filter.requireCashSession &&
  !filter.openCashOnly &&
  !filter.device &&
  !filter.register &&
  !filter.shift

/**
 * Compared as text with the bounds of the range, which works because a date written year first
 * sorts by time.
 */
const day = 'substr(created_at, 1, 10)'
/**
 * A piece of SQL that is also used behind NOT, so it must stay a single condition.
 */
const isPaid = `lower(collection_status) IN ${quoted(paidStates)}`

/** The site has words of its own for some ways of paying. */
const alsoCalled: Record<string, string> = {
  cash: 'cash_on_delivery',
  pix: 'manual_pix',
  pix_manual: 'manual_pix',
  debit: 'debit_card',
}

/**
 * The columns are joined with a line break, so that an ordinary search text cannot match across
 * the end of one and the start of the next. concat_ws skips NULL columns, so one missing value
 * does not hide the order.
 */
const searched = [
  'order_number',
  'customer_name',
  'customer_phone',
  'customer_email',
  'customer_document',
  'payment_label',
  'fulfillment_label',
]

/**
 * Conditions that are not asked for are falsy and drop out. With an empty filter only the one from
 * listed remains, and the callers write WHERE in front of the result, so it may not become empty.
 * The alias lets 'pix' find 'manual_pix' as well; a method without an entry, such as 'credit', is
 * its own alias.
 */
function matchingOrders(filter: SalesFilter): Matching {
  const { range, status, payment, paymentMethod, search } = filter
  const conditions = [
    range.dateFrom && `${day} >= @dateFrom`,
    range.dateTo && `${day} <= @dateTo`,
    listed('status', filter),
    payment === 'paid' && isPaid,
    payment === 'pending' && `NOT ${isPaid}`,
    paymentMethod &&
      '(lower(payment_method) IN (@paymentMethod, @alias) OR lower(payment_detail_method) IN (@paymentMethod, @alias))',
    search && `pdv_fold(concat_ws(char(10), ${searched.join(', ')})) LIKE '%' || pdv_fold(@search) || '%'`,
  ]
  return {
    where: conditions.filter(Boolean).join(' AND '),
    values: { ...range, status, paymentMethod, alias: alsoCalled[paymentMethod] ?? paymentMethod, search },
  }
}

export function onlineFigures(db: Db, filter: SalesFilter): DayFigures[] {
  const { where, values } = matchingOrders(filter)
  const valid = "status NOT IN ('cancelled', 'refunded')"
  // The money of an order that a till has charged is counted with its sale.
  const owing = filter.source === 'online' ? valid : `${valid} AND remote_id NOT IN (${chargedOrders})`
  // rows counts every matching order, because the paging needs them all, while count leaves out
  // cancelled and refunded ones. An order of 80 that a till has charged adds 1 to count but 0 to
  // sold, unless the source is 'online'; then it adds its 80. Session and profit are fixed at 0,
  // since an order has neither here.
  return statement<DayFigures>(
    db,
    `SELECT ${day} AS day, 0 AS session, count(*) AS rows, count(*) FILTER (WHERE ${valid}) AS count,
       COALESCE(sum(total) FILTER (WHERE ${owing}), 0) AS sold,
       COALESCE(sum(total) FILTER (WHERE ${owing} AND ${isPaid}), 0) AS received,
       COALESCE(sum(total) FILTER (WHERE ${owing} AND NOT ${isPaid}), 0) AS pending, 0 AS profit
     FROM online_order_inbox WHERE ${where} GROUP BY 1`,
  ).all(values)
}

/** The newest ones, by what the order of the list needs. */
export function onlineKeys(db: Db, filter: SalesFilter, most: number): Fields[] {
  const { where, values } = matchingOrders(filter)
  // The caller merges these with the sales and then cuts out its page, so it asks for all places
  // up to the end of that page: page 3 of 10 needs 30. remote_id settles the order of equal times.
  return statement<Fields>(
    db,
    `SELECT 'online:' || remote_id AS id, created_at FROM online_order_inbox WHERE ${where}
     ORDER BY created_at DESC, remote_id DESC LIMIT @most`,
  ).all({ ...values, most })
}

/**
 * The same prefix is put on in SQL, so the ids from onlineKeys fit unchanged. The rows come in no
 * set order.
 */
export function onlineRows(db: Db, ids: readonly string[]): SaleListRow[] {
  return statement<OrderRow>(
    db,
    "SELECT * FROM online_order_inbox WHERE 'online:' || remote_id IN (SELECT value FROM json_each(?))",
  )
    .all(JSON.stringify(ids))
    .map(onlineRow)
}

function onlineRow(order: OrderRow): SaleListRow & Fields {
  const paid = order.collection_status === 'paid'
  const { total, collection_status } = order
  // Costs, fees, taxes and discount are not known here and stand at 0, and so does net_profit;
  // subtotal, gross and net revenue all repeat the order's total.
  return {
    id: `online:${order.remote_id}`,
    remote_id: order.remote_id,
    number: order.order_number,
    created_at: order.created_at,
    customer_name: order.customer_name,
    customer_phone: order.customer_phone,
    customer_email: order.customer_email,
    customer_document: order.customer_document,
    operator_name: 'Loja online',
    payment_label: order.payment_label,
    payment_details: `${order.fulfillment_label} • ${paid ? 'Pago' : 'Pendente'}`,
    received_total: paid ? total : 0,
    change_total: 0,
    ...{ total, subtotal: total, gross_total: total, net_revenue: total },
    ...{ discount: 0, product_cost_total: 0, payment_fee_total: 0, tax_total: 0, net_profit: 0 },
    status: order.status,
    sale_channel: 'online',
    source_label: 'Online',
    fulfillment_type: order.fulfillment,
    fulfillment_label: order.fulfillment_label,
    payment_status: collection_status,
    collection_status,
    approval_status: order.approval_status,
    preparation_status: order.preparation_status,
    delivery_status: order.delivery_status,
    unseen: !order.seen_at,
    fiscal_status: '',
    fiscal_requested: 0,
    fiscal_has_xml: 0,
  }
}
