/*
 * Builds the deliveries page: one page of orders, the counts by status and the lists and rights
 * that the screen needs. filterOf turns the input into a WHERE clause with its values, which serve
 * both the total and the queries for ids. Just the ids of the page are picked first, and full rows
 * and details are read for those alone. The index for the search is built from the same expression
 * that the filter uses.
 */
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { currentOperatorHas } from '../../../../main/access/rights'
import { deviceRoleState } from '../../../../main/computer/role'
import { numberSought } from '../../../../main/customers/schema'
import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { orderStates } from '../../common/states'
import { deliveryMethods } from '../orders/methods'
import { endOrdersOfCancelledSales } from '../orders/older-files'
import { orderDetail } from '../orders/read'
import type { DeliveryCounts, DeliveryOrderRow, DeliveryOverview, DeliveryRoute } from '../records'
import { driverList } from '../routes/drivers'

const pageSize = 24

/**
 * Takes the values out of the JSON and not its keys, so a search for "neighborhood" does not find
 * every order. SQLite can use an index on an expression only if the query repeats it exactly, so
 * filter and index must share this list. An index that exists already is left as it is, so another
 * list of fields needs another index name.
 */
const customerValues = [
  'name',
  'phone',
  'address',
  'number',
  'complement',
  'neighborhood',
  'city',
  'state',
  'zip_code',
  'reference',
].map(field => `customer_json ->> '$.${field}'`)

/** All by which somebody looks for an order: who gets it, where, its notes and its number as it is printed. */
const searched = `pdv_fold(concat_ws(' ', printf('G%06d', id), notes, ${customerValues.join(', ')}))`

/** Folded once, when the order is written. */
export const installDeliverySearch = (db: Db): void =>
  void db.exec(`CREATE INDEX IF NOT EXISTS gas_orders_search522 ON gas_orders522 (id, status, ${searched})`)

const stillOpen = "status IN ('waiting', 'in_transit')"

/** What waits for the shop, by the hour for which it is wanted; then what is on the road, the longest first. */
const turn = "status DESC, iif(status = 'waiting', COALESCE(NULLIF(scheduled_at, ''), created_at), dispatched_at), id"

const deliveryCounts = (): DeliveryCounts =>
  statement<DeliveryCounts[number]>(
    state.db,
    'SELECT status, COUNT(*) AS count FROM gas_orders522 GROUP BY status',
  ).all()

export function deliveryOverview(input: Fields = {}): DeliveryOverview | Pick<DeliveryOverview, 'counts'> {
  endOrdersOfCancelledSales()
  const counts = deliveryCounts()
  // A caller that wants just the numbers is spared the list and its searches.
  if (input.summaryOnly === true) return { counts }
  const { db } = state
  const { where, values } = filterOf(input)
  const total = statement<number>(db, `SELECT COUNT(*) FROM gas_orders522 WHERE ${where}`).pluck().get(values)!
  // 49 orders make 3 pages, and none at all still make 1. A page that is missing, zero or no
  // number becomes 1, and one past the end becomes the last.
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(pages, Math.max(1, Math.floor(numberOf(input.page)) || 1))
  // Gives ids only, since the order of the list is settled before any row is loaded. In SQLite a
  // LIMIT of -1 means no limit, which is how all open orders are fetched.
  const idsOf = (condition: string, order: string, from: number, most: number) =>
    statement<number>(db, `SELECT id FROM gas_orders522 WHERE ${condition} ORDER BY ${order} LIMIT @most OFFSET @from`)
      .pluck()
      .all({ ...values, from, most })
  const skipped = (page - 1) * pageSize
  // A list that somebody works on begins with what is to be done. There are few of these, and many of all others.
  const open = input.inTurn === true ? idsOf(`${stillOpen} AND ${where}`, turn, 0, -1) : []
  const shown = open.slice(skipped, skipped + pageSize)
  // Leaves out the open orders, which are listed already, so that none shows twice. NOT reaches
  // only over the status test, as it binds tighter than AND.
  const others = open.length ? `NOT ${stillOpen} AND ${where}` : where
  // Fills what the open orders leave of the page. With 30 open, page 2 skips 24, shows the last 6
  // and takes 18 others from offset 0; page 3 shows no open ones and takes 24 others from offset
  // 18.
  const ids = [...shown, ...idsOf(others, 'id DESC', Math.max(0, skipped - open.length), pageSize - shown.length)]
  // The key of json_each is the position in the list, so sorting by it keeps the sequence found
  // above.
  const rows = statement<DeliveryOrderRow>(
    db,
    'SELECT o.* FROM json_each(?) shown JOIN gas_orders522 o ON o.id = shown.value ORDER BY shown.key',
  ).all(JSON.stringify(ids))
  return {
    rows: rows.map(orderDetail),
    total,
    page,
    pages,
    counts,
    pendingCents: statement<number>(
      db,
      `SELECT COALESCE(SUM(total_cents), 0) FROM gas_orders522
       WHERE status IN ('waiting', 'in_transit') AND payment_state = 'pending'`,
    )
      .pluck()
      .get()!,
    drivers: driverList(),
    methods: deliveryMethods(),
    routes: statement<DeliveryRoute>(db, 'SELECT * FROM gas_routes522 ORDER BY id DESC LIMIT 100').all(),
    today: businessDate(),
    atHost: deviceRoleState().role !== 'terminal',
    canManage: currentOperatorHas('delivery_drivers'),
    canCustomers: currentOperatorHas('customers'),
    canReports: currentOperatorHas('reports'),
  }
}

/**
 * Gives the condition and the values that it names. Without status or search it is TRUE, so it can
 * always stand after WHERE or AND.
 */
function filterOf({ status: asked, search }: Fields): { where: string; values: Record<string, unknown> } {
  const status = textOf(asked)
  if (status && !Object.hasOwn(orderStates, status)) throw new Error('Situação inválida.')
  const text = foldSearchText(search).slice(0, 100).trim()
  const digits = numberSought(text)
  // instr takes the text literally, so "%" is a sign like any other and no wildcard. The brackets
  // keep the OR together when the clause is joined to others by AND.
  const conditions = [
    status && 'status = @status',
    text && `(instr(${searched}, @text) > 0${digits ? ` OR instr(${searched}, @digits) > 0` : ''})`,
  ].filter(Boolean)
  return {
    where: conditions.join(' AND ') || 'TRUE',
    values: { ...(status && { status }), ...(text && { text }), ...(text && digits && { digits }) },
  }
}
