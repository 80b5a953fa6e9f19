/*
 * Reads stored quotes and turns them into the records that the other quote operations work with.
 * Rows come from the database by id, as a plain list or as a page, and quoteRecord fills in
 * defaults, parses lines and events and adds what is derived, such as the status label. The list
 * and the page share one filter and one order, so the same search finds the same quotes in both.
 * New quote numbers are found here too, by checking candidates against the table.
 */
import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import type { QuoteExtras } from '../../common/selling/quote-extras'
import { isQuoteOver, quoteStatus } from '../../common/selling/quote-status'
import { beginAtOwnPlace } from '../computer/own-place'
import { serviceQuotes } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { lastId } from '../database/write-row'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { saleParts } from '../sale/parts'
import type { QuoteItem } from './normalize'
import { quoteTimeline } from './timeline'

export type QuoteRow = RowOf<typeof serviceQuotes>

const cents = (value: unknown) => roundCurrency(numberOf(value))

/** A stored line; older ones lack what was added later. */
function storedItem(item: Fields, index: number): QuoteItem & Fields {
  // A stored price of 0 stands, since ?? passes over missing values only. The list price below
  // uses || instead, so 0 there falls back to the unit price.
  const unitPrice = positive(item.unitPrice ?? item.unit_price ?? item.price)
  const listPrice = positive(item.listPrice ?? item.originalPrice ?? item.original_price) || unitPrice
  // A missing or zero quantity counts as 1, and anything under a thousandth is raised to 0.001.
  const quantity = Math.max(0.001, numberOf(item.quantity) || 1)
  const discountAmount = cents(item.discountAmount)
  // The stored fields are spread first so that the cleaned ones below replace them. A line without
  // an id is named by its position, which holds as long as the order does. Without a stored total,
  // 2 × 10 with 5 off gives 15.
  return {
    ...(item as QuoteItem),
    id: textOf(item.id) || `item-${index + 1}`,
    productId: idOf(item.productId) || null,
    unitPrice,
    listPrice,
    originalPrice: listPrice,
    quantity,
    unit: textOf(item.unit).toUpperCase() || 'UN',
    discountAmount,
    lineTotal: cents(item.lineTotal ?? quantity * unitPrice - discountAmount),
  }
}

/** What every operation on quotes answers with. */
export function quoteRecord(row: QuoteRow) {
  const items = listOf(row.items_json).map(storedItem)
  const events = quoteTimeline(row.timeline_json)
  const { label, tone } = quoteStatus(row.status)
  const type = textOf(row.discount_type) || 'fixed'
  // Order decides who wins: the row's columns come first, the cleaned values replace those of the
  // same name, and the fields of the sale parts go over both. A stored list_subtotal of 0 is
  // worked out again from the list prices.
  return {
    ...row,
    items,
    timeline: events,
    events,
    list_subtotal:
      row.list_subtotal || roundCurrency(items.reduce((total, item) => total + item.listPrice * item.quantity, 0)),
    discount_type: type,
    discount_mode: type,
    discount_value: cents(row.discount_value),
    additional: cents(row.additional),
    status_label: label,
    status_tone: tone,
    public_url: textOf(row.cloud_public_url),
    pdf_url: textOf(row.cloud_pdf_url),
    /** Whoever paid for it got the money back: the sale was cancelled since. */
    sale_cancelled: row.sale_id !== null && isCancelled(row.sale_id),
    ...extrasOf(row.id),
  }
}

/** Of a sale that was taken back, in a query that names it `sales`. */
export const isSaleOver = "sales.status IN ('cancelled', 'refunded')"

/**
 * A sale id without a row in the table also answers false, as no row matches.
 */
const isCancelled = (saleId: number): boolean =>
  statement(state.db, `SELECT 1 FROM sales WHERE id = ? AND ${isSaleOver}`).get(saleId) !== undefined

/**
 * The two nulls keep both keys present when no part fills them. Parts without quote fields add
 * nothing, and a later part overrides an earlier one.
 */
const extrasOf = (id: number): QuoteExtras =>
  Object.assign({ vehicle_context: null, vehicleContext: null }, ...saleParts.map(part => part.quote?.fields?.(id)))

export type QuoteRecord = ReturnType<typeof quoteRecord>

/**
 * Throws for an unknown id, so callers need not check for a missing row.
 */
export function quoteRow(id: unknown): QuoteRow {
  const row = statement<QuoteRow>(state.db, 'SELECT * FROM service_quotes WHERE id = ?').get(idOf(id))
  if (!row) throw new Error('Orçamento não encontrado.')
  return row
}

/** Numbers follow the rows of all time, those too that a restored copy lacks; only the date in front is today's. */
export function nextQuoteNumber(): string {
  const prefix = `ORC-${businessDate().replaceAll('-', '')}-`
  beginAtOwnPlace(serviceQuotes)
  const last = lastId(state.db, serviceQuotes)
  const taken = statement(state.db, 'SELECT 1 FROM service_quotes WHERE quote_number = ?')
  // After last id 41 the first try ends in 0042; a number already in use moves on to the next.
  // Padding never cuts, so 12345 keeps its five digits.
  for (let sequence = last + 1; sequence <= last + 1000; sequence++) {
    const number = prefix + String(sequence).padStart(4, '0')
    if (!taken.get(number)) return number
  }
  // Reached when all thousand candidates are taken; the tail then comes from the clock's
  // milliseconds.
  return prefix + String(Date.now()).slice(-8)
}

/**
 * The fields are unknown because callers may send anything; each is read through textOf or
 * numberOf before use.
 */
export type QuoteQuery = {
  search?: unknown
  status?: unknown
  page?: unknown
  pageSize?: unknown
  requestId?: unknown
}

/** Who names no page gets the quotes alone. */
const mostUnpaged = 500
/**
 * The id settles quotes changed at the same moment. Without it their order could differ between
 * two queries, and a page might repeat or miss one.
 */
const newestFirst = 'ORDER BY updated_at DESC, id DESC'

/**
 * Whoever uses the filter must bind status and text along with it. An empty value switches its
 * condition off, and "all" counts as an empty status. The search text is bound, never written into
 * the SQL, and instr takes % and _ as plain characters.
 */
function matching({ search, status }: QuoteQuery) {
  const wanted = textOf(status)
  const columns = ['quote_number', 'customer_name', 'customer_document', 'customer_phone', 'title', 'notes']
  return {
    filter: `(@status = '' OR status = @status)
      AND (@text = '' OR ${columns.map(column => `instr(pdv_fold(${column}), pdv_fold(@text)) > 0`).join(' OR ')})`,
    bound: { status: wanted === 'all' ? '' : wanted, text: textOf(search) },
  }
}

export function listQuotes(query?: Omit<QuoteQuery, 'page' | 'pageSize'>): QuoteRecord[]
export function listQuotes(query: QuoteQuery & { page: unknown }): QuotePage
export function listQuotes(query: QuoteQuery = {}): QuoteRecord[] | QuotePage {
  // Either of the two fields is enough to get a page; even null counts as given.
  if (query.page !== undefined || query.pageSize !== undefined) return quotePage(query)
  const { filter, bound } = matching(query)
  return statement<QuoteRow>(
    state.db,
    `SELECT * FROM service_quotes WHERE ${filter} ${newestFirst} LIMIT ${mostUnpaged}`,
  )
    .all(bound)
    .map(quoteRecord)
}

/** One page of the quotes, the one touched last on top, with the sums of all that fit. */
function quotePage({ page, pageSize, requestId, ...asked }: QuoteQuery) {
  const { filter, bound } = matching(asked)
  // One row for each status serves every count and sum below. A quote whose sale was taken back
  // still counts, but adds no value; TOTAL then gives 0 where SUM would give null.
  const sums = statement<{ status: string; count: number; value: number }>(
    state.db,
    `SELECT status, COUNT(*) AS count, TOTAL(total) FILTER (WHERE NOT EXISTS (
       SELECT 1 FROM sales WHERE sales.id = service_quotes.sale_id AND ${isSaleOver})) AS value
     FROM service_quotes WHERE ${filter} GROUP BY status`,
  ).all(bound)
  const count = (fits: (status: string) => boolean) =>
    sums.reduce((total, row) => total + (fits(row.status) ? row.count : 0), 0)

  const total = count(() => true)
  // No size or 0 means 20; otherwise 5 becomes 10 and 250 becomes 100.
  const size = Math.min(100, Math.max(10, Math.trunc(numberOf(pageSize)) || 20))
  const pages = Math.max(1, Math.ceil(total / size))
  // A page past the end shows the last one. With 45 quotes at 20 a page, page 9 becomes 3 and
  // shows 41 to 45.
  const shown = Math.min(pages, Math.max(1, Math.trunc(numberOf(page)) || 1))
  const from = (shown - 1) * size
  const rows = statement<QuoteRow>(
    state.db,
    `SELECT * FROM service_quotes WHERE ${filter} ${newestFirst} LIMIT @size OFFSET @from`,
  )
    .all({ ...bound, size, from })
    .map(quoteRecord)
  // With nothing found, from and to are both 0 on page 1 of 1. Closed and paid quotes are not
  // open, yet the value leaves out only those that isQuoteOver names and the sales taken back.
  return {
    rows,
    total,
    page: shown,
    pages,
    pageSize: size,
    from: total ? from + 1 : 0,
    to: from + rows.length,
    summary: {
      total,
      open: count(known => !isQuoteOver(known) && !['closed', 'paid'].includes(known)),
      negotiation: count(known => ['analysis', 'negotiation', 'pending_payment'].includes(known)),
      value: roundCurrency(sums.reduce((value, row) => value + (isQuoteOver(row.status) ? 0 : row.value), 0)),
    },
    requestId: textOf(requestId),
  }
}

export type QuotePage = ReturnType<typeof quotePage>
