/*
 * Tells the catalog which products a stored return touched, including those of the return found
 * beside it for lent containers, then starts the background sync.
 */
import { afterCatalogChange } from '../../catalog/after-change'
import type { SyncReason } from '../../changes/reasons'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { productReturnDetails } from './details'
import { containersBeside } from './lent'
import type { ReturnDetail } from './types'

/** What hears of a return once it is stored. It stands, whatever fails here. */
export function afterReturn(stored: ReturnDetail, reason: SyncReason): void {
  const lent = containersBeside(stored)
  const items = [...stored.items, ...(lent ? productReturnDetails(lent.id!).items : [])]
  // A product on two lines is named once; financial_only lines carry no product.
  const ids = new Set(items.flatMap(item => (item.destination === 'financial_only' ? [] : item.product_id)))
  afterCatalogChange({ ids: [...ids], reason, source: 'product-return' })
  syncLocalDataInBackground()
}
