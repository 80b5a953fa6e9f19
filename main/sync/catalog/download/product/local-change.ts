import { shouldApplyRemoteStockDuringMetadataConflict } from '../../../../../common/catalog/stock-overlay'
import { textOf } from '../../../../../common/fields'
import { sharedCatalogImageSignature } from '../../../../catalog/images/photo-signature'
import type { ProductRow } from '../../../../catalog/product-rows'
import { products } from '../../../../database/schema/catalog'
import { updateRow } from '../../../../database/write-row'
import { failureCode } from '../../../../frame/failure'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { getSetting } from '../../../../frame/settings'
import { sha256 } from '../../../../frame/sha256'
import { state } from '../../../../frame/state'
import { stockCounts } from '../../../../stock/absolute-stock'
import { isStockDue } from '../../../push/stock/travel'
import { type CatalogRecord, sharedCatalogMetadataHash, sharedCatalogRecordOf } from '../../payload'
import type { SentProduct } from '../../upload/sent'
import type { RemoteProduct } from '../row'
import type { Applied, ApplyOptions } from './apply'
import { applyRemoteCatalogStockWhilePreservingMetadata, cloudHasCount } from './stock'
import type { Turn } from './turn'

/*
 * The Host's own catalog. What somebody changed there and the cloud doesn't know yet wins over whatever comes back from
 * the cloud; only the stock, which every till moves, may still be taken over.
 */

/** What was kept; null when the received product may be stored. */
export function keepLocalChange(
  local: ProductRow,
  remote: RemoteProduct,
  turn: Turn,
  options: ApplyOptions,
): Applied | null {
  const record = currentRecord(local)
  const sent = options.sentBatch?.get(remote.key)
  if (!sent && firstStockArrived(local, remote)) local = settleCount(local, remote, turn)
  if (textOf(local.deleted_at) || (sent?.productId === local.id && changedSince(sent, local, record))) {
    if (sent && options.uploadAccepted && countWasTaken(local.id, sent)) local = settleCount(local, remote, turn)
    const kept = keep(local, remote, turn, options)
    appendRuntimeLog(
      `Resposta antiga do catálogo ignorada para o produto ${local.id}; a alteração local continuará pendente para envio.`,
    )
    return kept
  }

  if (options.allowLocalPreservation === false) return null
  const change = unsentChange(local, remote, turn, record)
  if (!change) return null

  const kept = keep(local, remote, turn, options)
  const then = kept.remoteStockApplied
    ? 'a baixa de estoque do Cloud foi aplicada separadamente'
    : 'o envio será repetido'
  appendRuntimeLog(
    `${change} local de “${local.name || 'produto'}” preservada; ${then} sobre a revisão ${Math.max(local.cloud_revision, remote.revision)}.`,
  )
  return kept
}

/** What somebody did to the product here and the cloud doesn't know yet. */
function unsentChange(
  local: ProductRow,
  remote: RemoteProduct,
  turn: Turn,
  record = currentRecord(local),
): 'Estoque' | 'Edição' | null {
  if (isStockDue(local) && !cloudHasCount(local, remote, turn)) return 'Estoque'
  const hash = record ? sharedCatalogMetadataHash(record) : ''
  const unsent = !local.cloud_payload_hash || hash !== local.cloud_payload_hash
  const edited = unsent && hash !== '' && hash !== sharedCatalogMetadataHash(remote.record)
  return edited || local.cloud_image_remove_pending === 1 ? 'Edição' : null
}

/** Whether the received state will surely take the place of what is here. */
export const isSuperseded = (local: ProductRow, remote: RemoteProduct, turn: Turn, options: ApplyOptions): boolean =>
  remote.revision >= local.cloud_revision &&
  (turn.terminal ||
    (local.cloud_revision > 0 && !options.sentBatch?.has(remote.key) && !unsentChange(local, remote, turn)))

/** Null for a combo that cannot name its parts. */
function currentRecord(product: ProductRow): CatalogRecord | null {
  try {
    return sharedCatalogRecordOf(product)
  } catch (error) {
    if (failureCode(error).startsWith('RECIPE_COMPONENT_')) return null
    throw error
  }
}

export function recordHash(product: ProductRow): string {
  const record = currentRecord(product)
  return record ? sharedCatalogMetadataHash(record) : ''
}

const changedSince = (sent: SentProduct, local: ProductRow, record: CatalogRecord | null): boolean =>
  local.updated_at !== sent.updatedAt ||
  sent.deleted !== (textOf(local.deleted_at) !== '') ||
  sent.active !== (local.active === 0 ? 0 : 1) ||
  (record !== null &&
    (sharedCatalogMetadataHash(record) !== sent.metadataHash ||
      sha256(JSON.stringify(record)) !== sent.localStateHash)) ||
  sharedCatalogImageSignature(local.image_path) !== sent.imageSignature ||
  sent.removeImage !== (local.cloud_image_remove_pending === 1)

/** Whether what was sent put the latest count in the place of the cloud's stock. */
export const countWasTaken = (productId: number, { stockCounts: counts }: SentProduct): boolean =>
  counts !== null && counts === stockCounts(productId)

/**
 * A new product that comes back was taken by the cloud, and only that answer got lost. The tills may have sold it since:
 * sent once more, the stock here would undo that. While the whole catalog goes up anew, nothing that comes says so.
 */
const firstStockArrived = (local: ProductRow, { key }: RemoteProduct): boolean =>
  local.cloud_revision <= 0 &&
  local.cloud_stock_force !== 1 &&
  local.cloud_sync_key === key &&
  getSetting('host_catalog_exact_sync_active') !== '1'

/**
 * The cloud has the stock that was counted, whatever was sold or edited since. From now on changes travel one by one
 * again, unless somebody counted once more.
 */
function settleCount(local: ProductRow, remote: RemoteProduct, turn: Turn): ProductRow {
  const settled = { cloud_stock_force: 0, cloud_revision: Math.max(local.cloud_revision, remote.revision) }
  updateRow(state.db, products, local.id, settled)
  // What moved since then was part of the next count a moment ago; now it is laid over this one.
  turn.forget()
  return { ...local, ...settled }
}

function keep(
  local: ProductRow,
  remote: RemoteProduct,
  turn: Turn,
  { authoritativeStock = false }: ApplyOptions,
): Applied {
  const localDeleted = textOf(local.deleted_at) !== ''
  const due = isStockDue(local)
  // Found by its code: under a key of its own it would go up as a second product.
  if (!textOf(local.cloud_sync_key)) updateRow(state.db, products, local.id, { cloud_sync_key: remote.key })
  const revision = Math.max(local.cloud_revision, remote.revision)
  const takesStock = shouldApplyRemoteStockDuringMetadataConflict({
    localDeleted,
    cloudStockForce: due ? 1 : 0,
    currentStockRevision: local.cloud_stock_revision,
    remoteStockRevision: remote.stockRevision,
    authoritativeStock,
  })
  const remoteStockApplied = takesStock && applyRemoteCatalogStockWhilePreservingMetadata(local, remote, turn)
  if (!remoteStockApplied)
    updateRow(state.db, products, local.id, {
      active: localDeleted ? 0 : local.active,
      cloud_revision: revision,
      // With a revision it looks known to the cloud; the stock here is still to go there.
      cloud_stock_force: due ? 1 : 0,
      cloud_payload_hash: '',
      cloud_synced_at: '',
      updated_at: local.updated_at || turn.stamp,
    })
  return { applied: true, id: local.id, localChangePreserved: true, remoteStockApplied }
}
