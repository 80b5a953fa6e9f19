import { type Fields, listOf, textOf } from '../../../../common/fields'
import { codeIdentity, ownCodes } from '../../../catalog/codes/identity'
import type { ProductRow } from '../../../catalog/product-rows'
import { productByCatalogKey } from '../../../catalog/product-rows'
import { products, productVariants } from '../../../database/schema/catalog'
import { updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { storedVariants } from './product/variants'
import type { Entry } from './queue'
import type { RemoteProduct } from './row'

/*
 * A code that one product gave up and another one took arrives in any order, for what changed last comes last. Whoever
 * gives a code up goes first; two that exchanged theirs are stored together.
 */

const codesOf = (product: Fields, variants: readonly Fields[]): string[] =>
  [
    codeIdentity(product.sku),
    ...ownCodes(product),
    ...variants.flatMap(({ sku, barcode }) => [codeIdentity(sku), codeIdentity(barcode)]),
  ].filter(Boolean)

export type MovedCodes = ReadonlyMap<string, Entry>

/** The codes that products of this queue have here and won't have any more. */
export function* movedCodes(queue: readonly Entry[]): Generator<void, MovedCodes> {
  const moved = new Map<string, Entry>()
  for (const [place, entry] of queue.entries()) {
    if (place % 50 === 49) yield
    const { key, deleted, record } = entry.remote
    const stored = deleted ? undefined : productByCatalogKey(key)
    if (!stored || textOf(stored.deleted_at)) continue
    const kept = new Set(codesOf(record, listOf(record.variants)))
    for (const code of codesOf(stored, storedVariants(stored.id))) if (!kept.has(code)) moved.set(code, entry)
  }
  return moved
}

/** Who has to be stored before this one. */
export function giversTo({ remote }: Entry, moved: MovedCodes): Entry[] {
  if (!moved.size || remote.deleted) return []
  const wanted = codesOf(remote.record, listOf(remote.record.variants))
  return [...new Set(wanted.flatMap(code => moved.get(code) ?? []))].filter(
    giver => giver.key !== remote.key && giver.at !== 'done',
  )
}

/** Takes the codes off a product that gets its new ones a moment later, in the same transaction. */
export function setCodesAside({ key, record }: RemoteProduct, stored: ProductRow): void {
  const { db } = state
  const aside: Partial<ProductRow> = {
    barcode: null,
    // Without a code it would be known by its number, and that may be another product's.
    sku: `${key.slice(0, 12)}-${stored.id}`,
    scale_code: '',
    sale_unit_barcode: '',
    sale_package_barcode: '',
    fraction_options_json: '[]',
  }
  const changing = Object.entries(aside).filter(
    ([column]) => textOf(record[column]) !== textOf(stored[column as keyof ProductRow]),
  )
  if (changing.length) updateRow(db, products, stored.id, Object.fromEntries(changing))
  for (const { id } of storedVariants(stored.id)) updateRow(db, productVariants, id, { barcode: null, sku: '' })
}
