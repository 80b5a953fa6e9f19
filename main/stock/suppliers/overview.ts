/*
 * Reads suppliers for two views: a list with purchase and debt figures, and the papers of one
 * supplier. The list joins sums from purchases and open payables onto each supplier, then filters,
 * sorts and cuts that joined result. The same conditions feed the rows and the summary, so the
 * sums cover the whole filter and not just the page shown. Both functions take their input as
 * unknown values and bring them into range before a query uses them.
 */
import { idOf, numberOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { bareNumbers, numberSought } from '../../customers/schema'
import type { accounts } from '../../database/schema/finance'
import type { purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { invoiceColumns } from '../../invoices/archive/columns'
import type { StoredInvoice } from '../../invoices/archive/types'
import type { SupplierList, SupplierOverviewRow, SupplierRow, SupplierSummary } from './types'

export type SupplierQuery = {
  search?: unknown
  statusFilter?: 'active' | 'inactive' | 'all'
  limit?: unknown
  page?: unknown
  pageSize?: unknown
  requestId?: unknown
}

const searched = ['name', 'corporate_name', 'document', 'category', 'contact_name', 'phone', 'whatsapp', 'email']

// One that was taken out of the books is owed no longer.
const payable = "type = 'payable' AND COALESCE(deleted_at, '') = ''"

/** What was bought from each and what is still to be paid. */
const figures = `SELECT suppliers.*, COALESCE(purchase_count, 0) AS purchase_count,
    ROUND(COALESCE(purchase_total, 0), 2) AS purchase_total, last_purchase, ROUND(COALESCE(open_payables, 0), 2) AS open_payables
  FROM suppliers
  LEFT JOIN (SELECT supplier_id, count(*) AS purchase_count, sum(total) AS purchase_total, max(entry_date) AS last_purchase
    FROM purchases GROUP BY supplier_id) AS bought ON bought.supplier_id = suppliers.id
  LEFT JOIN (SELECT supplier_id, sum(amount - paid_amount) AS open_payables
    FROM accounts WHERE ${payable} AND status = 'open' GROUP BY supplier_id) AS owed ON owed.supplier_id = suppliers.id`

/**
 * Zero counts as not given: a pageSize of 0 becomes the usual 20, while 3 is raised to 10 and 500
 * is cut to 100.
 */
const within = (value: unknown, usual: number, least: number, most: number) =>
  Math.min(most, Math.max(least, Math.trunc(numberOf(value)) || usual))

/** The suppliers of a filter, whom the shop bought from last before the others: one page with the sums of all, or a bare list. */
export function supplierOverview(query: SupplierQuery = {}): SupplierOverviewRow[] | SupplierList {
  const { db } = state
  const term = foldSearchText(query.search)
  const number = numberSought(term)
  // The term has to stand in one piece within a single column. Both sides are folded, so "graos"
  // meets a category "Grãos".
  const found = searched.map(column => `pdv_fold(${column}) LIKE @term`)
  // SQLite's instr answers 1 for an empty text, so this condition may only join when there is a
  // number to look for.
  if (number) found.push(`instr(${bareNumbers}, @number) > 0`)
  const { statusFilter = 'active' } = query
  const conditions = [
    "COALESCE(deleted_at, '') = ''",
    ...(statusFilter === 'all' ? [] : [`active ${statusFilter === 'inactive' ? '=' : '<>'} 0`]),
    ...(term ? [`(${found.join(' OR ')})`] : []),
  ]
  // The figures are a subquery so that conditions and sorting can use computed names such as
  // last_purchase.
  const matching = `FROM (${figures}) WHERE ${conditions.join(' AND ')}`
  const sought = { ...(term && { term: `%${term}%` }), ...(number && { number }) }
  // Whoever has no purchase is placed by updated_at instead. The id settles equal dates, so that a
  // row doesn't move between pages.
  const rowsOf = (most: number, after = 0) =>
    statement<SupplierOverviewRow>(
      db,
      `SELECT * ${matching} ORDER BY COALESCE(last_purchase, updated_at) DESC, id DESC LIMIT @most OFFSET @after`,
    ).all({ ...sought, most, after })
  // The presence of the key decides, not its value: { page: undefined } still gets the paged
  // answer.
  if (!('page' in query || 'pageSize' in query)) return rowsOf(within(query.limit, 500, 1, 2000))

  // Runs before the rows because its total limits the page. An aggregate without GROUP BY answers
  // one row even when nothing matches, and total() then gives 0 where sum() gives null.
  const summary = statement<SupplierSummary>(
    db,
    `SELECT count(*) AS total, count(*) FILTER (WHERE active <> 0) AS active_count,
       COALESCE(sum(purchase_count), 0) AS purchase_count, ROUND(total(purchase_total), 2) AS purchase_total,
       ROUND(total(open_payables), 2) AS open_payables ${matching}`,
  ).get(sought)!
  const { total } = summary
  const pageSize = within(query.pageSize, 20, 10, 100)
  const pages = Math.max(1, Math.ceil(total / pageSize))
  // A page past the end becomes the last one: with 2 suppliers and 10 to a page, page 5 turns into
  // 1.
  const page = within(query.page, 1, 1, pages)
  const before = (page - 1) * pageSize
  const rows = rowsOf(pageSize, before)
  // An empty result gives from 0 and to 0; two rows on the first page give 1 and 2.
  const place = { from: rows.length && before + 1, to: before + rows.length }
  return { rows, total, page, pages, pageSize, ...place, requestId: textOf(query.requestId), summary }
}

/** The papers of one supplier, the latest hundred of each kind. An archived one still has them. */
export function supplierDetail({ id }: { id?: unknown } = {}) {
  const { db } = state
  const supplier = statement<SupplierRow>(db, 'SELECT * FROM suppliers WHERE id = ?').get(idOf(id))
  if (!supplier) throw new Error('Fornecedor não encontrado.')
  // The table, day and extra condition become part of the SQL text, so they have to be fixed words
  // from this function. Only the id is bound.
  const latest = <Row>(table: string, day: string, more = '') =>
    statement<Row>(
      db,
      `SELECT * FROM ${table} WHERE supplier_id = ? ${more} ORDER BY ${day} DESC, id DESC LIMIT 100`,
    ).all(supplier.id)
  return {
    supplier,
    purchases: latest<RowOf<typeof purchases>>('purchases', 'entry_date'),
    payables: latest<RowOf<typeof accounts>>('accounts', 'due_date', `AND ${payable}`),
    invoices: statement<StoredInvoice>(
      db,
      `SELECT ${invoiceColumns} FROM purchase_invoices i WHERE i.supplier_id = ? ORDER BY i.issue_date DESC, i.id DESC LIMIT 100`,
    ).all(supplier.id),
  }
}
