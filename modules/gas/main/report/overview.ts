import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { currentOperatorHas } from '../../../../main/access/rights'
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

export const deliveryCounts = (): DeliveryCounts =>
  statement<DeliveryCounts[number]>(
    state.db,
    'SELECT status, COUNT(*) AS count FROM gas_orders522 GROUP BY status',
  ).all()

export function deliveryOverview(input: Fields = {}): DeliveryOverview | Pick<DeliveryOverview, 'counts'> {
  endOrdersOfCancelledSales()
  const counts = deliveryCounts()
  if (input.summaryOnly === true) return { counts }
  const { db } = state
  const { where, values } = filterOf(input)
  const total = statement<number>(db, `SELECT COUNT(*) FROM gas_orders522 WHERE ${where}`).pluck().get(values)!
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(pages, Math.max(1, Math.floor(numberOf(input.page)) || 1))
  const ids = statement<number>(
    db,
    `SELECT id FROM gas_orders522 WHERE ${where} ORDER BY id DESC LIMIT ${pageSize} OFFSET ${(page - 1) * pageSize}`,
  )
    .pluck()
    .all(values)
  const rows = statement<DeliveryOrderRow>(
    db,
    'SELECT * FROM gas_orders522 WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id DESC',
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
    canManage: currentOperatorHas('delivery_drivers'),
    canCustomers: currentOperatorHas('customers'),
    canReports: currentOperatorHas('reports'),
  }
}

function filterOf({ status: asked, search }: Fields): { where: string; values: Record<string, unknown> } {
  const status = textOf(asked)
  if (status && !Object.hasOwn(orderStates, status)) throw new Error('Situação inválida.')
  const text = foldSearchText(search).slice(0, 100).trim()
  const digits = numberSought(text)
  const conditions = [
    status && 'status = @status',
    text && `(instr(${searched}, @text) > 0${digits ? ` OR instr(${searched}, @digits) > 0` : ''})`,
  ].filter(Boolean)
  return {
    where: conditions.join(' AND ') || 'TRUE',
    values: { ...(status && { status }), ...(text && { text }), ...(text && digits && { digits }) },
  }
}
