import { cleanCatalogKey } from '../../../../../common/catalog/identity'
import { isSet, listOf, textOf } from '../../../../../common/fields'
import { identityConflict } from '../../../../catalog/codes/identity'
import { makeCodesFit } from '../../../../catalog/codes/repair'
import { codeColumns } from '../../../../catalog/codes/schema'
import { sharedCatalogKeyForProduct } from '../../../../catalog/keys/keys'
import { pricesAsMeant, receiveProduct } from '../../../../catalog/price-and-stock/received'
import type { ProductRow } from '../../../../catalog/product-rows'
import { productByCatalogKey } from '../../../../catalog/product-rows'
import { products } from '../../../../database/schema/catalog'
import { statement } from '../../../../database/statements'
import { updateRow } from '../../../../database/write-row'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { state } from '../../../../frame/state'
import { noteUnit } from '../../../../stock/opened'
import { isStockDue } from '../../../push/stock/travel'
import { sharedCatalogMetadataHash } from '../../payload'
import type { SentPhoto } from '../../photos/confirmed-upload'
import { localizeSharedCatalogRecipePayload } from '../../recipes'
import type { SentBatch } from '../../upload/sent'
import { renameContainer } from '../containers'
import type { RemoteProduct } from '../row'
import { productColumns, readNumber } from './columns'
import { differing } from './differing'
import { findLocalProductForCatalog } from './find'
import { countWasTaken, keepLocalChange } from './local-change'
import { ensureCategory, sharedCatalogSupplierId } from './names'
import { photoColumns } from './photo'
import { withLocalSales } from './stock'
import { applyTombstone } from './tombstone'
import type { Turn } from './turn'
import { applySharedCatalogVariants, freeMovedVariantCodes, matchVariants } from './variants'

export type ApplyOptions = {
  /** The photo that this computer's push sent with the product. */
  upload?: SentPhoto | undefined
  authoritativeStock?: boolean | undefined
  /** False: a change here that the cloud doesn't have yet doesn't keep the received state away. */
  allowLocalPreservation?: boolean | undefined
  /** A product that comes without a barcode keeps the one it has here. */
  preserveExistingBarcodes?: boolean | undefined
  sentBatch?: SentBatch | undefined
  /** The cloud's confirmation of what this computer sent. */
  uploadAccepted?: boolean | undefined
}

export type Applied = {
  /** Something was stored. */
  applied: boolean
  id?: number
  localChangePreserved?: boolean
  remoteStockApplied?: boolean
}

/** Makes this computer's product what the cloud says it is. The caller's transaction takes all of it back if it fails. */
export function applySharedCatalogRow(remote: RemoteProduct, turn: Turn, options: ApplyOptions): Applied {
  const { key, revision, stockRevision, record } = remote
  const local = (remote.deleted ? productByCatalogKey(key) : findLocalProductForCatalog(key, record)) ?? null
  if (remote.deleted && !local) return { applied: false }
  if (local && revision < local.cloud_revision && stockRevision <= local.cloud_stock_revision) return { applied: false }
  if (remote.deleted && !turn.terminal && isBack(local!, remote)) return sendAgain(local!)
  if (remote.deleted) return applyTombstone(local!, remote, turn.stamp)
  if (local && !turn.terminal) {
    if (!local.cloud_sync_key) renameContainer(sharedCatalogKeyForProduct(local), key)
    const kept = keepLocalChange(local, remote, turn, options)
    if (kept) return kept
  }
  const { id, changed } = store(local, remote, turn, options)
  if (options.uploadAccepted && !textOf(record.barcode))
    statement(state.db, 'DELETE FROM settings WHERE key = ?').run(`catalog_barcode_clear:${key}`)
  return { applied: changed, id }
}

/** Its deletion was known here before the product came back from a copy. */
const isBack = (local: ProductRow, { revision }: RemoteProduct): boolean =>
  revision <= local.cloud_revision && !textOf(local.deleted_at)

/** The cloud has nothing in stock of what was deleted. */
function sendAgain({ id }: ProductRow): Applied {
  updateRow(state.db, products, id, { cloud_payload_hash: '', cloud_synced_at: '', cloud_stock_force: 1 })
  return { applied: false, id, localChangePreserved: true }
}

function store(local: ProductRow | null, remote: RemoteProduct, turn: Turn, options: ApplyOptions) {
  const { db } = state
  const { key, record } = remote
  const { stamp } = turn
  // A count that the cloud hasn't taken yet stands, whatever else of the product was confirmed.
  const sent = options.sentBatch?.get(key)
  const counted = local !== null && sent !== undefined && isStockDue(local) && !countWasTaken(local.id, sent)
  const newer = !local || options.authoritativeStock === true || remote.stockRevision > local.cloud_stock_revision
  const remoteStock = newer && !counted
  const row = nextRow(local, remote, remoteStock, turn, options)
  if (counted) Object.assign(row.columns, { cloud_stock_force: 1, cloud_stock_revision: local.cloud_stock_revision })
  const variants = matchVariants(local?.id ?? 0, row.variants)
  if (variants) freeMovedVariantCodes(variants, options.preserveExistingBarcodes)

  const next: Partial<ProductRow> = row.columns
  if (!local || codeColumns.some(column => column in differing(local, next))) {
    // A repair of the codes looks at the whole product.
    const whole = { ...local, ...next }
    makeCodesFit(whole, { kind: 'product', id: local?.id ?? 0, key })
    next.sku = whole.sku ?? ''
    takeBarcode(next.barcode, local?.id ?? 0)
  }
  if (!turn.terminal && isKnownByAnotherCode(record, next, local)) next.cloud_payload_hash = ''
  const differ = local ? differing(local, next) : next

  // The product first: one of its codes may be a size's now.
  const differs = Object.keys(differ).length > 0
  if (local && differs) noteUnit(local, differ, stamp)
  if (local && differs) receiveProduct(local.id, { ...differ, ...stamps(stamp) })
  const id = local?.id ?? receiveProduct(undefined, { ...next, ...stamps(stamp), created_at: stamp })
  const variantsDiffer =
    variants !== null &&
    applySharedCatalogVariants(id, variants, {
      stamp,
      remoteStock,
      isHost: turn.role.isHost,
      uploadAccepted: options.uploadAccepted,
      preserveExistingBarcodes: options.preserveExistingBarcodes,
    })
  ensureCategory(record.category, stamp, turn.names)

  // Written once more with nothing new in it, a product would look changed to everybody who compares times.
  const settled = !local || (local.cloud_synced_at && local.updated_at <= local.cloud_synced_at)
  if (!differs && (variantsDiffer || !settled)) updateRow(db, products, id, stamps(stamp))
  return { id, changed: differs || variantsDiffer || !settled }
}

const stamps = (stamp: string) => ({ updated_at: stamp, cloud_synced_at: stamp })

function nextRow(
  local: ProductRow | null,
  remote: RemoteProduct,
  remoteStock: boolean,
  turn: Turn,
  options: ApplyOptions,
) {
  const { key, record } = remote
  const { payload, unresolvedVariantKeys } = remoteStock
    ? withLocalSales(remote, turn)
    : { payload: record, unresolvedVariantKeys: [] }
  if (unresolvedVariantKeys.length)
    appendRuntimeLog(
      `Variação pendente de ${textOf(record.name)} não foi aproximada por ID: ${unresolvedVariantKeys.join(', ')}. O saldo total foi preservado e a variação será reconciliada pelo catálogo estável.`,
    )
  const priced = pricesAsMeant(payload, local && { price: local.price, isNews: remote.revision > local.cloud_revision })
  const localized = localizeSharedCatalogRecipePayload(priced, local)
  const columns: Partial<ProductRow> = productColumns(localized)
  // Here it goes by its number anyway.
  if (local && !textOf(local.sku) && columns.sku === String(local.id)) columns.sku = local.sku
  if (!remoteStock || readNumber(record.stock) === undefined) {
    delete columns.stock
    delete columns.stock_in_use
  }
  const barcode = textOf(columns.barcode) || (options.preserveExistingBarcodes && textOf(local?.barcode)) || null
  const rules = {
    barcode: record.barcode === undefined && local ? local.barcode : barcode,
    supplier_id: sharedCatalogSupplierId(record.supplierName, turn.stamp, turn.names) ?? local?.supplier_id ?? null,
    deleted_at: '',
    cloud_sync_key: key,
    cloud_revision: Math.max(local?.cloud_revision ?? 0, remote.revision),
    cloud_stock_revision: Math.max(local?.cloud_stock_revision ?? 0, remote.stockRevision),
    cloud_payload_hash:
      sendsAgain(remote, turn) || (priced !== payload && !turn.terminal) ? '' : sharedCatalogMetadataHash(record),
    cloud_image_remove_pending: 0,
    cloud_stock_force: 0,
    ...photoColumns(local, remote, turn.terminal, options),
  }
  return { columns: { active: 1, ...columns, ...rules }, variants: localized.variants }
}

/** A Host that gets a combo without the keys of its parts knows them and tells the others. */
const sendsAgain = ({ record }: RemoteProduct, turn: Turn): boolean =>
  !turn.terminal &&
  isSet(record.recipe_enabled) &&
  !listOf(record.recipe_items_json).some(part =>
    cleanCatalogKey(part.componentCatalogKey || part.component_catalog_key),
  )

/** Where the Host's code is not the one that the cloud has, the tills hear of it: a product has one code everywhere. */
const isKnownByAnotherCode = ({ sku }: RemoteProduct['record'], next: Partial<ProductRow>, local: ProductRow | null) =>
  sku !== undefined && (textOf(next.sku) || String(local?.id)) !== textOf(sku)

/** Frees a barcode that only a deleted product still has; any other owner keeps his. */
function takeBarcode(barcode: string | null | undefined, own: number): void {
  if (!barcode) return
  const holder = statement<Pick<ProductRow, 'id' | 'deleted_at'>>(
    state.db,
    'SELECT id, deleted_at FROM products WHERE barcode = ? AND id <> ?',
  ).get(barcode, own)
  if (!holder) return
  if (textOf(holder.deleted_at)) {
    updateRow(state.db, products, holder.id, { barcode: null })
    return
  }
  throw identityConflict(
    `Código de barras ${barcode} já pertence ao produto ${holder.id}. Sincronização deste item interrompida para preservar os cadastros.`,
  )
}
