import { getSetting, setSetting } from '../../frame/settings'
import { pendingCounts } from './pending'
import { stockRebase } from './rebase'

/*
 * Whatever waits for the cloud is laid over the stock that is read from there. If the cloud had it all the same, because
 * an answer was lost or the sale was only paid in another way, it counts twice here until the cloud has confirmed it and
 * that stock is read once more. So it is remembered from where the catalog was read while something waited.
 */
const place = 'stock_read_from_revision'

/** Every pull says where it begins. */
export function noteStockRead(since: number): void {
  const before = getSetting(place)
  const { sales, returns, stockMovements } = pendingCounts()
  const waits = before !== '' && sales + returns + stockMovements > 0
  setSetting(place, waits ? Math.min(Number(before) || 0, since) : since)
}

/** The cloud confirmed what was laid over its stock: the next pull reads that stock again. */
export const readStockAgain = (from = Number.POSITIVE_INFINITY) =>
  stockRebase.mark(Math.min(from, Number(getSetting(place)) || 0))
