import { idOf } from '../../../../common/fields'
import { ensureSharedCatalogKeys, ensureVariantCloudSyncKeys } from '../../../catalog/keys/product-binding'
import type { Db } from '../../../database/connection'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext, tenantTransitionError } from '../../../frame/tenant-context'
import { inTurns } from '../../../frame/turns'
import { type BuiltProduct, itemBuilder } from './item/item'
import { type PhotoPart, wantedPhotos } from './item/photos'
import { sendableAmong, unsentProducts, type Wanted } from './item/unsent'
import type { SentBatch } from './sent'

export type BatchOptions = Wanted & { productIds?: readonly number[] }

export type CatalogBatch = {
  batch: BuiltProduct[]
  /** The products' own photos in it, by catalog key. */
  uploads: Map<string, PhotoPart>
  /** Those of their variants too. */
  uploadCount: number
  /** There may be more to send after these. */
  scanHasMore: boolean
}

const mostNamed = 200

/** How far each kind of search has come in a catalog. What could not be sent is passed over until it starts anew. */
const cursors = new WeakMap<Db, Map<string, number>>()

function cursorsOf(db: Db): Map<string, number> {
  const known = cursors.get(db) ?? new Map<string, number>()
  cursors.set(db, known)
  return known
}

/** The next search begins at the beginning: what it passed before a line was cut has not arrived. */
export const searchAnew = (): boolean => cursors.delete(state.db)

function* pause() {}

/**
 * What the cloud must be told of the catalog, at most `limit` products and `uploadCap` photos of them. The shop sells
 * meanwhile: each product is built at one moment, and between two of them everybody else has a turn.
 */
export async function buildSharedCatalogBatch(
  limit = 300,
  uploadCap = 5,
  { productIds, ...wanted }: BatchOptions = {},
): Promise<CatalogBatch> {
  const context = tenantRequestContext()
  const made: CatalogBatch = { batch: [], uploads: new Map(), uploadCount: 0, scanHasMore: false }
  const named = productIds && [...new Set(productIds.map(idOf).filter(Boolean))].slice(0, mostNamed)
  if (limit < 1 || named?.length === 0) return made
  await ensureSharedCatalogKeys()
  await ensureVariantCloudSyncKeys()

  const { db } = state
  const cursor = cursorsOf(db)
  const search = JSON.stringify([wanted.activeOnly === true, uploadCap > 0, wanted.force === true])
  const most = Math.max(100, Math.min(800, Math.ceil(limit * 3)))
  const ids = named ? sendableAmong(named, wanted) : await unsentProducts(cursor.get(search) ?? 0, most, wanted)
  assertTenantRequestContext(context)
  if (!named) {
    made.scanHasMore = ids.length > 0
    if (!ids.length) cursor.delete(search)
  }

  const build = itemBuilder(wanted.force === true)
  for (const id of ids) {
    if (made.batch.length >= limit || (uploadCap > 0 && made.uploadCount >= uploadCap)) break
    await inTurns(pause())
    const photos = uploadCap > 0 ? await wantedPhotos(id, uploadCap - made.uploadCount, wanted.force === true) : []
    if (!state.databaseOpen || state.db !== db) throw tenantTransitionError()
    if (!named) cursor.set(search, id)
    const built = build(id, photos)
    if (!built) continue
    made.batch.push(built)
    made.uploadCount += photos.length
    const own = photos.find(photo => !photo.variant)
    if (own) made.uploads.set(built.item.catalogKey, own.part)
  }
  assertTenantRequestContext(context)
  return made
}

/** What an answer to this batch speaks about. */
export const sharedCatalogSentBatch = (batch: readonly BuiltProduct[]): SentBatch =>
  new Map(batch.map(({ item, sent }) => [item.catalogKey, sent]))
