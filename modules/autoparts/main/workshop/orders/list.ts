import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import { boardStatuses } from '../../../common/workshop'
import type { WorkshopOrderRow } from '../../records'
import { searched } from '../given'

export type ListedOrder = WorkshopOrderRow & {
  vehicle_make: string | null
  vehicle_model: string | null
  vehicle_version: string | null
}

export type OrdersPage = Page<ListedOrder> & {
  /** Of each status, how many match. */
  counts: Record<string, number>
}

export type OrdersRequest = PageRequest & {
  status?: unknown
  query?: unknown
  /** Only those on the workshop's board, or only those that have left it. */
  onBoard?: boolean
}

const board = boardStatuses.map(status => `'${status}'`).join(', ')
const rank = `CASE o.status ${boardStatuses.map((status, at) => `WHEN '${status}' THEN ${at}`).join(' ')} ELSE 5 END`
/** Long texts are read of the page alone: the whole list is put in order without them. */
const order = `ORDER BY ${rank}, o.created_at DESC, o.id DESC`

const listed = `SELECT o.*, v.make AS vehicle_make, v.model AS vehicle_model, v.version AS vehicle_version
  FROM autoparts_work_orders o LEFT JOIN autoparts_customer_vehicles v ON v.id = o.customer_vehicle_id`

/** By number, customer, vehicle, plate or defect; what has just come in stands on top. */
export function listOrders(request: OrdersRequest = {}): OrdersPage | ListedOrder[] {
  const { db } = state
  const status = textOf(request.status).slice(0, 40)
  const search = searched(
    request.query,
    'o.plate',
    ...['order_number', 'customer_name', 'vehicle_description', 'reported_issue'].map(column => `o.${column}`),
  )
  const conditions = [
    status && 'o.status = @status',
    request.onBoard !== undefined && `o.status ${request.onBoard ? '' : 'NOT '}IN (${board})`,
    search.condition,
  ].filter(Boolean)
  const where = conditions.join(' AND ') || 'TRUE'
  const values = { ...(status && { status }), ...search.values }
  const read = (limit: number, offset: number) =>
    statement<ListedOrder>(
      db,
      `${listed} WHERE o.id IN (SELECT o.id FROM autoparts_work_orders o WHERE ${where} ${order} LIMIT @limit OFFSET @offset)
       ${order}`,
    ).all({ ...values, limit, offset })
  if (!asksForPage(request)) return read(1000, 0)

  const found = statement<{ status: string; count: number }>(
    db,
    `SELECT o.status, COUNT(*) AS count FROM autoparts_work_orders o WHERE ${where} GROUP BY o.status`,
  ).all(values)
  const total = found.reduce((sum, { count }) => sum + count, 0)
  const counts = Object.fromEntries(found.map(({ status, count }) => [status, count]))
  return { ...onePage(total, request, read), counts }
}

export function knownOrder({ id }: Fields): ListedOrder {
  const row = statement<ListedOrder>(state.db, `${listed} WHERE o.id = ?`).get(idOf(id))
  if (!row) throw new Error('Ordem de serviço não encontrada.')
  return row
}
