import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { type Fields, positive, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { normalizeSha256 } from '../../../../common/text'
import { sharedCatalogHttpsImageUrl } from '../../../catalog/images/shared-photo'

/** The cloud's state of one product as it arrives, in a page of a pull or in the answer to a push. */
export type CatalogRow = Fields

/** The same, read field by field. */
export type RemoteProduct = {
  key: string
  revision: number
  stockRevision: number
  deleted: boolean
  updatedAt: string
  imageUrl: string
  imageSha256: string
  /** The product as the sender described it, variants included. */
  record: Fields
}

const revisionOf = (value: unknown): number => Math.trunc(positive(value))

/** Null for what no product can be made of: a key of another length, a product without a name. */
export function readRow(row: CatalogRow): RemoteProduct | null {
  const key = cleanCatalogKey(row.catalogKey)
  const record = isRecord(row.product) ? row.product : {}
  const deleted = row.deleted === true
  if (!key || (!deleted && !textOf(record.name))) return null
  return {
    key,
    revision: revisionOf(row.revision),
    stockRevision: revisionOf(row.stockRevision),
    deleted,
    updatedAt: textOf(row.updatedAt),
    imageUrl: sharedCatalogHttpsImageUrl(row.imageUrl),
    imageSha256: normalizeSha256(row.imageSha256),
    record,
  }
}

/** A row that brings more than another one of the same product: newer data or a newer stock. */
export const isNewer = (row: CatalogRow, than: CatalogRow): boolean =>
  revisionOf(row.revision) > revisionOf(than.revision) ||
  (revisionOf(row.revision) === revisionOf(than.revision) &&
    revisionOf(row.stockRevision) > revisionOf(than.stockRevision))

export const rowRevision = (row: CatalogRow): number => revisionOf(row.revision)
