import { afterCatalogChange } from '../../catalog/after-change'
import type { SyncReason } from '../../changes/reasons'
import { syncLocalDataInBackground } from '../../changes/schedule'
import type { ReturnDetail } from './types'

/** What hears of a return once it is stored. It stands, whatever fails here. */
export function afterReturn({ items }: ReturnDetail, reason: SyncReason): void {
  const ids = new Set(items.flatMap(item => (item.destination === 'financial_only' ? [] : item.product_id)))
  afterCatalogChange({ ids: [...ids], reason, source: 'product-return' })
  syncLocalDataInBackground()
}
