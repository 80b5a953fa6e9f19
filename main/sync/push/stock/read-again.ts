import { stockRebase } from '../../../changes/stock-rebase'
import { statement } from '../../../database/statements'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { unsentReturnMovements } from '../sales/returns'
import { refusedSales } from '../sales/unsent'
import { raiseStockOverlayAckRevision } from './ack-revision'
import { countUnsentAdjustments } from './travel'

/*
 * Whatever waits for the cloud is laid over the stock that is read from there. If the cloud had it all the same, because
 * an answer was lost or the sale was only paid in another way, it counts twice here until the cloud has confirmed it and
 * that stock is read once more. So it is remembered from where the catalog was read while something waited.
 */
const place = 'stock_read_from_revision'

/** Every pull says where it begins. */
export function noteStockRead(since: number): void {
  const before = getSetting(place)
  setSetting(place, before !== '' && cloudMayHaveMore() ? Math.min(Number(before) || 0, since) : since)
}

/**
 * Whether something that waits may have arrived there. Sales of goods that the cloud turned down haven't, nor returns that
 * the shop keeps to itself: both can wait for weeks, and all that time each sale would have the catalog read from there.
 */
const cloudMayHaveMore = (): boolean =>
  countUnsentAdjustments() > 0 ||
  unsentReturnMovements().length > 0 ||
  statement(
    state.db,
    `SELECT 1 FROM sales WHERE COALESCE(synced_at, '') = '' AND id NOT IN (SELECT value FROM json_each(?)) LIMIT 1`,
  ).get(JSON.stringify(refusedSales())) !== undefined

/** The cloud confirmed what was laid over its stock: the next pull reads that stock again. */
export function readStockAgain(from = Number.POSITIVE_INFINITY): void {
  stockRebase.mark(Math.min(from, Number(getSetting(place)) || 0))
  raiseStockOverlayAckRevision()
}
