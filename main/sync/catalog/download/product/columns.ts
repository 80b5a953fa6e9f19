import { type Fields, isSet, textOf, writtenNumber } from '../../../../../common/fields'
import { products } from '../../../../database/schema/catalog'

/** What only this computer knows or works out itself: ids, its photo's file, where it stands with the cloud. */
const own =
  /^(id|supplier_id|return_product_id|image_path|location|natural_sort_key|created_at|updated_at|deleted_at|cloud_.*)$/

const shared = Object.entries(products.columns).filter(([column]) => !own.test(column))
const isText = new Set(shared.flatMap(([column, definition]) => (definition.startsWith('TEXT') ? [column] : [])))

/**
 * The columns that a received product fills. What it doesn't say, or says in a way that nobody can read, is left out: the
 * stored value stays, for nothing is not zero.
 */
export function productColumns(record: Fields): Record<string, string | number> {
  const columns: Record<string, string | number> = {}
  for (const [column] of shared) {
    const value = record[column]
    const read = isText.has(column) ? readText(value) : readNumber(value)
    if (read !== undefined) columns[column] = read
  }
  if (record.active !== undefined) columns.active = Number(record.active) === 0 || record.active === false ? 0 : 1
  return columns
}

const readText = (value: unknown): string | undefined =>
  typeof value === 'string' || typeof value === 'number' ? textOf(value) : undefined

/** Undefined for what is no number. */
export function readNumber(value: unknown): number | undefined {
  if (typeof value === 'boolean') return isSet(value) ? 1 : 0
  const number = typeof value === 'string' && value.trim() ? writtenNumber(value.trim()) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}
