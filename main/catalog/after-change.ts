import { emitSyncedDataUpdated } from '../changes/data-updated'
import type { SyncReason } from '../changes/reasons'
import { scheduleOperationalSync } from '../changes/schedule'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { clearProductPages } from '../sale/pos/page-cache'
import { refreshLowStockAlertsForProducts } from '../stock/alerts/refresh'
import { queueStorefrontProductSync } from '../storefront/catalog/product-queue'
import { refreshLinkedCombos } from './combos'

export type CatalogChange = {
  /** The products that were written. */
  ids: readonly number[]
  /** Completes the sentence "Sincronização …": "da edição do produto". */
  reason: SyncReason
  /** The operation, as screens and the data revision know it: "products-bulk-update". */
  source: string
  /** The revision's own reason where it says more than the source. */
  revision?: string
  /** What the push tells besides: { deleted: true }. */
  marker?: Record<string, unknown>
  /** The online store gets the products, with their photos or without. Left out: it has nothing to do with it. */
  images?: boolean
  /** Told as data that came in, by the parts of the program that it concerns. */
  scopes?: string[]
}

/**
 * Everything that must hear of a change in the catalog. Every write ends here, after its transaction: what is stored
 * stands, whatever fails now.
 */
export function afterCatalogChange(change: CatalogChange): void {
  const { ids, reason, source, marker, images, scopes } = change
  let productIds = [...ids]
  let combos: number[] = []
  const steps = [
    () => tellDespiteClock(ids),
    clearProductPages,
    () => {
      combos = refreshLinkedCombos()
      productIds = [...new Set([...productIds, ...combos])]
    },
    () => refreshLowStockAlertsForProducts(productIds),
    () => images !== undefined && queueStorefrontProductSync(productIds, images),
    () => scheduleOperationalSync(reason),
    () => {
      if (scopes) {
        const all = combos.length ? [...scopes, 'combos'] : scopes
        return void emitSyncedDataUpdated({ source, applied: 1, scopes: all, productIds, ...marker })
      }
      const revision = bumpDataRevision(change.revision ?? source)
      push('catalog:updated', { productIds, source, at: now(), revision, ...marker })
    },
  ]
  for (const step of steps) {
    try {
      step()
    } catch (error) {
      appendRuntimeLog(`Catálogo salvo; atualização pendente (${source}): ${messageOf(error)}`)
    }
  }
}

/** After the clock was set back, a change looks older than what the cloud has: no till would ever hear of it. */
const tellDespiteClock = (ids: readonly number[]) =>
  void statement(
    state.db,
    `UPDATE products SET cloud_synced_at = '' WHERE id IN (SELECT value FROM json_each(?)) AND updated_at < cloud_synced_at`,
  ).run(JSON.stringify(ids))
