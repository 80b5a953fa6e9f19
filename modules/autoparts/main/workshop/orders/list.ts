/*
 * Finds work orders by status, board and search words, and reads them for the list or one at a
 * time. It works in two steps: a narrow query settles which ids match and in what order, then read
 * fetches the full rows for just the ids that are shown. Sorting belongs to the first step alone;
 * read keeps the order of the ids it is given.
 */
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import { boardStatuses } from '../../../common/workshop'
import type { WorkshopOrderRow } from '../../records'
import { searched } from '../../searched'

export type ListedOrder = WorkshopOrderRow & {
  /**
   * Null where the order names no stored customer vehicle, because of the LEFT JOIN in read.
   */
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
/**
 * The place in boardStatuses is the rank, the first status 0, the second 1, and a status that is
 * not on the board gets 5. Reordering that list therefore reorders the orders.
 */
const rank = `CASE o.status ${boardStatuses.map((status, at) => `WHEN '${status}' THEN ${at}`).join(' ')} ELSE 5 END`

/**
 * The key of json_each is the place in the array, so ids [9, 4] come back as 9, then 4. An id
 * without an order is dropped, not answered with an empty row.
 */
const read = (ids: readonly number[]): ListedOrder[] =>
  statement<ListedOrder>(
    state.db,
    `SELECT o.*, v.make AS vehicle_make, v.model AS vehicle_model, v.version AS vehicle_version
     FROM json_each(?) wanted JOIN autoparts_work_orders o ON o.id = wanted.value
       LEFT JOIN autoparts_customer_vehicles v ON v.id = o.customer_vehicle_id
     ORDER BY wanted.key`,
  ).all(JSON.stringify(ids))

/** By number, customer, vehicle, plate or defect; what has just come in stands on top. */
export function listOrders(request: OrdersRequest = {}): OrdersPage | ListedOrder[] {
  const status = textOf(request.status).slice(0, 40)
  const search = searched(
    request.query,
    'o.plate',
    ...['order_number', 'customer_name', 'vehicle_description', 'reported_issue'].map(column => `o.${column}`),
  )
  // For onBoard, false and undefined differ: false asks for orders that have left the board,
  // undefined for both kinds.
  const conditions = [
    status && 'o.status = @status',
    request.onBoard !== undefined && `o.status ${request.onBoard ? '' : 'NOT '}IN (${board})`,
    search.condition,
  ].filter(Boolean)
  // Once for the figures and for the page: the whole list is gone through without its long texts.
  const found = statement<{ id: number; status: string }>(
    state.db,
    `SELECT o.id, o.status FROM autoparts_work_orders o WHERE ${conditions.join(' AND ') || 'TRUE'}
     ORDER BY ${rank}, o.created_at DESC, o.id DESC`,
  ).all({ ...(status && { status }), ...search.values })
  const ids = found.map(({ id }) => id)
  // Without a page the answer is a bare array of at most 1000 orders, and no counts.
  if (!asksForPage(request)) return read(ids.slice(0, 1000))

  // Counted over all matches, not just the page. The status filter has already been applied, so
  // asking for one status leaves only that one in the counts; a status without matches has no
  // entry.
  const counts: Record<string, number> = {}
  for (const order of found) counts[order.status] = (counts[order.status] ?? 0) + 1
  return { ...onePage(ids.length, request, (limit, offset) => read(ids.slice(offset, offset + limit))), counts }
}

export function knownOrder({ id }: Fields): ListedOrder {
  // An unknown id gives an empty array, so order is undefined here and the error below is thrown.
  const [order] = read([idOf(id)])
  if (!order) throw new Error('Ordem de serviço não encontrada.')
  return order
}
