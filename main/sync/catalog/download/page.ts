import type { Fields } from '../../../../common/fields'
import { listOf, positive, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { Failure } from '../../../frame/failure'
import type { CloudRecord } from '../../../server/request'
import type { CatalogRow } from './row'

/** One answer of the cloud: what changed in the catalog since a revision. */
export type CatalogPage = {
  rows: CatalogRow[]
  hasMore: boolean
  nextSince: number
  currentRevision: number
  /** Null where the cloud didn't say it. */
  activeCount: number | null
  totalCount: number | null
  signature: string
}

const count = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? Math.max(0, value) : null

/**
 * An answer without a list of products says nothing about them. Taken for the end of the changes, it would let this
 * computer pass over all that it has not heard yet.
 */
export function readPage(answer: CloudRecord, since: number): CatalogPage {
  const { rows } = answer
  const page = {
    rows: Array.isArray(rows) ? rows.filter(isRecord) : [],
    hasMore: answer.hasMore === true,
    nextSince: Math.trunc(positive(answer.nextSince)),
    currentRevision: Math.trunc(positive(answer.currentRevision)),
    activeCount: count(answer.activeCount),
    totalCount: count(answer.totalCount),
    signature: textOf(answer.catalogSignature),
  }
  const beyond = page.currentRevision > 0 && page.nextSince > Math.max(page.currentRevision, since)
  const goesNowhere = page.hasMore && page.nextSince <= since && (page.nextSince > 0 || !page.rows.length)
  if (!Array.isArray(rows) || page.rows.length < rows.length || beyond || goesNowhere)
    throw new Failure(
      'CATALOG_RESPONSE_INVALID',
      'O Cloud respondeu ao catálogo de forma incompleta. Nenhum produto foi alterado; a sincronização tentará de novo.',
    )
  return page
}

const hasPhoto = ({ imageUrl, imageSha256 }: Fields) => Boolean(imageUrl && imageSha256)

export const bringsPhotos = ({ rows }: CatalogPage): boolean =>
  rows.some(row => hasPhoto(row) || (isRecord(row.product) && listOf(row.product.variants).some(hasPhoto)))
