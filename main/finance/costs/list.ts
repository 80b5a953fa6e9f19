/*
 * Answers a search in the active cost entries with one page of rows and with sums over everything
 * that matches. One WHERE clause and one set of bound values serve both queries, so the page and
 * the sums speak of the same entries. The rows of the page are then completed with the goods that
 * were written off with them.
 */
import { numberOf } from '../../../common/fields'
import type { CostCategory, CostEntry, CostList, CostListRequest, CostListRow } from '../../../common/finance/cost'
import { foldSearchText } from '../../../common/text'
import { holdsTerm } from '../../database/holds-term'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { costDate } from './entry'
import { categoryName } from './totals'

/** One page of the shop's costs, the latest day first. */
export function listCosts(request: CostListRequest = {}): CostList {
  const { kind } = request
  const term = foldSearchText(request.search)
  // An absent bound has to stay empty: `costDate` would turn it into today and cut the list off
  // there.
  const [from, to] = [request.dateFrom, request.dateTo].map(day => (day ? costDate(day) : ''))
  // A size of 0 or none becomes 20, 500 becomes 100 and -3 becomes 1.
  const pageSize = Math.min(100, Math.max(1, Math.trunc(numberOf(request.pageSize)) || 20))
  const page = Math.max(1, Math.trunc(numberOf(request.page)))
  const where = [
    'active = 1',
    kind === 'expense' || kind === 'waste' ? 'kind = @kind' : "kind IN ('expense', 'waste')",
    ...(term ? [holdsTerm('title', 'category', 'reason', 'notes', 'payment_method')] : []),
    ...(from ? ['entry_date >= @from'] : []),
    ...(to ? ['entry_date <= @to'] : []),
  ].join(' AND ')
  const values = { kind, term, from, to }

  // Grouped by category but not limited to the page, so adding up the groups gives the totals
  // without a third query.
  const categories = statement<CostCategory & { counted: number }>(
    state.db,
    `SELECT ${categoryName} AS category, count(*) AS count, SUM(amount) AS amount,
       SUM(amount * include_in_profit) AS counted
     FROM cost_entries WHERE ${where} GROUP BY 1 ORDER BY 3 DESC, 1`,
  ).all(values)
  const sumOf = (figure: 'count' | 'amount' | 'counted') => categories.reduce((sum, part) => sum + part[figure], 0)
  const total = sumOf('count')
  // The id settles the order within a day; without it, entries of the same day could repeat or go
  // missing between pages.
  const rows = statement<CostEntry>(
    state.db,
    `SELECT * FROM cost_entries WHERE ${where} ORDER BY entry_date DESC, id DESC LIMIT @limit OFFSET @offset`,
  ).all({ ...values, limit: pageSize, offset: (page - 1) * pageSize })
  return {
    rows: withGoods(rows),
    total,
    amount: sumOf('amount'),
    counted: sumOf('counted'),
    categories: categories.map(({ category, count, amount }) => ({ category, count, amount })),
    page,
    pageSize,
    pages: Math.max(1, Math.ceil(total / pageSize)),
  }
}

type Goods = { cost_entry_id: number; name: string; quantity: number }

/**
 * Fetches the goods of the whole page in one query and deals them out by entry. The map starts
 * with an empty list for each row, which makes both `!` below hold, and an entry without goods
 * gets 0, 0 and an empty text.
 */
function withGoods(rows: readonly CostEntry[]): CostListRow[] {
  const goods = new Map<number, Goods[]>(rows.map(({ id }) => [id, []]))
  const items = statement<Goods>(
    state.db,
    `SELECT cost_entry_id, product_name || IIF(variant_name = '', '', ' (' || variant_name || ')') AS name, quantity
     FROM cost_entry_items WHERE cost_entry_id IN (SELECT value FROM json_each(?)) ORDER BY id`,
  ).all(JSON.stringify([...goods.keys()]))
  for (const item of items) goods.get(item.cost_entry_id)!.push(item)
  return rows.map(row => {
    const lost = goods.get(row.id)!
    return {
      ...row,
      stock_item_count: lost.length,
      stock_quantity: lost.reduce((sum, { quantity }) => sum + quantity, 0),
      stock_products: lost
        .map(({ name, quantity }) => `${name} × ${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })}`)
        .join(' • '),
    }
  })
}
