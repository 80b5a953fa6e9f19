/*
 * Reads warranty claims together with the names they refer to, as a page, as a plain list or one
 * by id. The three SQL fragments are shared, so that list, total and single row rest on the same
 * joins, and the search can use any joined column.
 */
import { idOf, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import type { WarrantyRow } from '../../records'
import { searched } from '../../searched'

/**
 * The joined columns may be null, since a claim need not have each of these records.
 */
export type ListedWarranty = WarrantyRow & {
  product_name: string | null
  part_number: string | null
  customer_name: string | null
  plate: string | null
  make: string | null
  model: string | null
  supplier_name: string | null
  /** As it stands on the receipt. */
  sale_number: string | null
}

export type WarrantiesRequest = PageRequest & { status?: unknown; query?: unknown }

/**
 * Left joins keep a claim whose product, customer or sale is missing. Joining by id keeps it to
 * one row, on which the total relies.
 */
const joined = `FROM autoparts_warranties w
  LEFT JOIN products p ON p.id = w.product_id
  LEFT JOIN customers c ON c.id = w.customer_id
  LEFT JOIN autoparts_customer_vehicles v ON v.id = w.customer_vehicle_id
  LEFT JOIN suppliers f ON f.id = w.supplier_id
  LEFT JOIN sales s ON s.id = w.sale_id`

/**
 * The number of an own sale goes first; otherwise the one noted from elsewhere, with an empty text
 * read as none.
 */
const listed = `SELECT w.*, p.name AS product_name, p.part_number, c.name AS customer_name, v.plate, v.make, v.model,
  f.name AS supplier_name, COALESCE(s.number, NULLIF(w.other_sale_number, '')) AS sale_number ${joined}`

/**
 * The id settles equal times, so that no claim shows up on two pages or on none.
 */
const order = 'ORDER BY w.opened_at DESC, w.id DESC'

/** By protocol, product, customer, plate or the number of the sale, the newest first. */
export function listWarranties(request: WarrantiesRequest = {}): Page<ListedWarranty> | ListedWarranty[] {
  const { db } = state
  const status = textOf(request.status).slice(0, 40)
  const search = searched(request.query, 'v.plate', 'w.protocol', 'p.name', 'c.name', 's.number', 'w.other_sale_number')
  const conditions = [status && 'w.status = @status', search.condition].filter(Boolean)
  // TRUE keeps the statement valid when neither status nor search is given.
  const where = conditions.join(' AND ') || 'TRUE'
  const values = { ...(status && { status }), ...search.values }
  // The inner query picks the ids of one page, and only for these are the full rows read. The
  // order is given twice because IN does not keep it.
  const read = (limit: number, offset: number) =>
    statement<ListedWarranty>(
      db,
      `${listed} WHERE w.id IN (SELECT w.id ${joined} WHERE ${where} ${order} LIMIT @limit OFFSET @offset) ${order}`,
    ).all({ ...values, limit, offset })
  // Without a request for a page, the newest 1000 are the most that come back.
  if (!asksForPage(request)) return read(1000, 0)
  const total = statement<number>(db, `SELECT COUNT(*) ${joined} WHERE ${where}`).pluck().get(values)!
  return onePage(total, request, read)
}

/**
 * Throws for an unknown id, so callers need not check for an empty result.
 */
export function knownWarranty(id: unknown): ListedWarranty {
  const row = statement<ListedWarranty>(state.db, `${listed} WHERE w.id = ?`).get(idOf(id))
  if (!row) throw new Error('Garantia não encontrada.')
  return row
}
