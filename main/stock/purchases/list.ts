/*
 * Looks up stored purchases with their supplier's name, filtered by supplier and search text in a
 * single query.
 */
import { idOf, numberOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { Purchase } from './types'

export type PurchaseQuery = { supplierId?: unknown; search?: unknown; limit?: unknown }

/** What was bought, the newest first: of one supplier or by the number, key or supplier's name. */
export function listPurchases({ supplierId, search, limit }: PurchaseQuery = {}) {
  const term = `%${textOf(search)}%`
  return statement<Purchase & { supplier_name: string | null }>(
    state.db,
    `SELECT purchases.*, suppliers.name AS supplier_name
     FROM purchases LEFT JOIN suppliers ON suppliers.id = purchases.supplier_id
     WHERE @supplierId IN (0, purchases.supplier_id)
       AND (invoice_number LIKE @term OR access_key LIKE @term OR COALESCE(suppliers.name, '') LIKE @term)
     ORDER BY entry_date DESC, purchases.id DESC LIMIT @most`,
  ).all({
    supplierId: idOf(supplierId),
    term,
    most: Math.min(1000, Math.max(1, Math.trunc(numberOf(limit)) || 300)),
  })
}
