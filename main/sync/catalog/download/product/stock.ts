import { applyPendingStockOverlay, type OverlaidProduct } from '../../../../../common/catalog/stock-overlay'
import { receiveProduct } from '../../../../catalog/price-and-stock/received'
import type { ProductRow } from '../../../../catalog/product-rows'
import { statement } from '../../../../database/statements'
import { state } from '../../../../frame/state'
import { isStockDue } from '../../../push/stock/travel'
import type { RemoteProduct } from '../row'
import { readNumber } from './columns'
import type { Turn } from './turn'
import { applySharedCatalogVariantStockOnly, otherVariantStocks } from './variants'

/** The received product with the stock that is really there: the cloud's, less what was sold here meanwhile. */
export const withLocalSales = (remote: RemoteProduct, turn: Turn): OverlaidProduct =>
  readNumber(remote.record.stock) === undefined
    ? { payload: remote.record, unresolvedVariantKeys: [] }
    : applyPendingStockOverlay(remote.record, turn.overlay(remote.key))

/** Takes over the cloud's stock of a product whose other data here are newer and still go out. */
export function applyRemoteCatalogStockWhilePreservingMetadata(
  local: ProductRow,
  remote: RemoteProduct,
  turn: Turn,
): boolean {
  if (isStockDue(local)) return false
  const { payload } = withLocalSales(remote, turn)
  const stock = readNumber(payload.stock)
  if (stock === undefined) return false
  receiveProduct(local.id, {
    stock,
    stock_in_use: readNumber(payload.stock_in_use) ?? local.stock_in_use,
    cloud_revision: Math.max(local.cloud_revision, remote.revision),
    cloud_stock_revision: Math.max(local.cloud_stock_revision, remote.stockRevision),
    cloud_payload_hash: '',
    cloud_synced_at: '',
  })
  applySharedCatalogVariantStockOnly(local.id, payload.variants)
  return true
}

/**
 * Whether the cloud has the stock that was counted here, in every size. Goods that came since are part of the count for as
 * long as it is still to go there, so it has to.
 */
export function cloudHasCount(local: ProductRow, remote: RemoteProduct, turn: Turn): boolean {
  const { payload } = withLocalSales(remote, turn)
  const stock = readNumber(payload.stock)
  return (
    stock !== undefined &&
    Math.abs(local.stock - stock) <= 0.000001 &&
    otherVariantStocks(local.id, payload.variants).length === 0 &&
    !movedSinceCount(local.id)
  )
}

const movedSinceCount = (productId: number): boolean =>
  statement(
    state.db,
    "SELECT 1 FROM stock_adjustments WHERE product_id = ? AND sync_eligible = 1 AND COALESCE(synced_at, '') = '' LIMIT 1",
  ).get(productId) !== undefined
