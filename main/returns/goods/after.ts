import { afterCatalogChange } from '../../catalog/after-change'
import { syncLocalDataInBackground } from '../../sync/push/local-data'
import type { ReturnDetail } from './types'

/** What hears of a return once it is stored. It stands, whatever fails here. */
export function afterReturn({ items }: ReturnDetail, reason: string): void {
  const ids = new Set(items.flatMap(item => (item.destination === 'financial_only' ? [] : item.product_id)))
  afterCatalogChange({ ids: [...ids], reason, source: 'product-return' })
  syncLocalDataInBackground()
}
