/*
 * Reads the local inbox in pages for the screens. The filter becomes SQL conditions whose values
 * are bound, and the same conditions serve the count and the page. Each row then gets its flags
 * and its origin, which sourceOf takes from the stored order; other modules use that function for
 * the same answer.
 */
import { numberOf, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { InboxRow } from './inbox'
import { unseenOrder } from './order'

export type OnlineOrderFilter = {
  search?: string
  /** "2026-12-31", as the order's own clock showed it. */
  day?: string
  status?: string
  page?: number
  pageSize?: number
  unseenOnly?: boolean
}

export type OnlineOrderRow = InboxRow & {
  unseen: boolean
  paid: boolean
  source: 'online'
  order_source: string
  source_label: string
}

const searched = ['order_number', 'customer_name', 'customer_phone', 'payment_label']

/** The orders that this computer knows, newest first. Nobody waits for the cloud. */
export function onlineRows(filter: OnlineOrderFilter = {}) {
  const search = textOf(filter.search)
  // A day in another form, such as "2026-1-5", is dropped, and the list is then not narrowed by
  // day.
  const day = /^\d{4}-\d{2}-\d{2}$/.test(textOf(filter.day)) ? textOf(filter.day) : ''
  const status = textOf(filter.status)
  // Zero gives 50, 500 gives 200 and -3 gives 1.
  const pageSize = Math.min(200, Math.max(1, Math.trunc(numberOf(filter.pageSize)) || 50))
  const page = Math.max(1, Math.trunc(numberOf(filter.page)))
  const conditions = [
    search && `(${searched.map(column => `${column} LIKE '%' || @search || '%'`).join(' OR ')})`,
    day && 'substr(created_at, 1, 10) = @day',
    status && 'status = @status',
    filter.unseenOnly && 'seen_at IS NULL',
  ].filter(Boolean)
  // Without conditions the WHERE still needs an expression.
  const where = conditions.join(' AND ') || 'TRUE'
  const values = { search, day, status }
  const count = (condition: string) =>
    statement<number>(state.db, `SELECT count(*) FROM online_order_inbox WHERE ${condition}`).pluck().get(values)!
  const total = count(where)
  // The inner query picks the page: page 3 of 50 skips 100. It is sorted again outside, since IN
  // keeps no order.
  const rows = statement<InboxRow>(
    state.db,
    `SELECT * FROM online_order_inbox WHERE remote_id IN (
       SELECT remote_id FROM online_order_inbox WHERE ${where} ORDER BY remote_id DESC LIMIT @pageSize OFFSET @offset)
     ORDER BY remote_id DESC`,
  )
    .all({ ...values, pageSize, offset: (page - 1) * pageSize })
    .map(listed)
  // 120 orders at 50 make 3 pages, and an empty list still has one. The unseen are counted over
  // the whole inbox, whatever the filter.
  return {
    rows,
    total,
    page,
    pageSize,
    pages: Math.max(1, Math.ceil(total / pageSize)),
    unseenCount: count(unseenOrder),
  }
}

function listed(row: InboxRow): OnlineOrderRow {
  return {
    ...row,
    ...{ unseen: row.seen_at === null, paid: row.collection_status === 'paid', source: 'online' },
    ...sourceOf(storedRecord(row.order_json)),
  }
}

/** Where an order came from. */
export const sourceOf = (order: { order_source?: unknown; source_label?: unknown }) => ({
  order_source: textOf(order.order_source) || 'site',
  source_label: textOf(order.source_label) || 'Site / catálogo',
})
