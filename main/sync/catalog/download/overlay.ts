import { aggregatePendingStockMovements, type StockOverlay } from '../../../../common/catalog/stock-overlay'
import { state } from '../../../frame/state'
import { unsentStockMovements } from '../../push/stock/travel'

let last: { movements: unknown; overlays: Map<string, StockOverlay> } | undefined

/** What this computer sold and moved and the cloud hasn't confirmed yet, by catalog key. */
export function pendingLocalCatalogStockOverlay(): Map<string, StockOverlay> {
  if (!state.databaseOpen) return new Map()
  const movements = unsentStockMovements()
  if (last?.movements !== movements) last = { movements, overlays: aggregatePendingStockMovements(movements) }
  return last.overlays
}
