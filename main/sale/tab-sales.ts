import { textOf } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type TabSale = { tabId: string; number: string; createdAt: string }

/**
 * The last sale that each of the operator's tabs has stored. A program that ended before the page heard of a sale leaves
 * its goods in the tab; without this they would be sold again, under a new request id.
 */
export function tabSales({ tabIds }: { tabIds: readonly string[] }): TabSale[] {
  const operator = state.currentOperator
  if (!operator || !Array.isArray(tabIds)) return []
  return tabIds.flatMap(tab => {
    const tabId = textOf(tab)
    const owner = `pos-${operator.id}-${tabId}`
    // A range finds them in the index of the request ids: '.' follows '-'.
    const sale = statement<Omit<TabSale, 'tabId'>>(
      state.db,
      `SELECT number, created_at AS createdAt FROM sales
       WHERE request_id > ? AND request_id < ? AND COALESCE(request_id, '') <> '' AND +status <> 'cancelled'
       ORDER BY id DESC LIMIT 1`,
    ).get(`${owner}-`, `${owner}.`)
    return tabId && sale ? [{ tabId, ...sale }] : []
  })
}
