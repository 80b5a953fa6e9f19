import { type Fields, idOf, isSet, textOf } from '../../../common/fields'
import { grouped } from '../../../common/grouped'
import { tableVariantIdentity521 } from '../../../common/selling/table-variant'
import type { TableItem } from '../types'

/* Which stored row a line of the till continues. */

const wholeId = (value: unknown): number => (Number.isSafeInteger(Number(value)) ? Math.max(0, Number(value)) : 0)

/** "table-item:12" and "table-row:12:3" name row 12. */
export const tableItemIdFromLineKey = (key: unknown): number =>
  wholeId(/^table-(?:item|row):(\d+)(?::|$)/i.exec(textOf(key))?.[1])

const ownId = (line: Fields) => wholeId(line.tableItemId || line.table_item_id)
const keyId = (line: Fields) => tableItemIdFromLineKey(line.lineKey || line.line_key)

/** Every stored row that the lines name: their own, and those of the goods whose containers they charge. */
export function collectTableItemReferenceIds(lines: readonly Fields[]): number[] {
  const source = (line: Fields) => wholeId(line.returnableSourceTableItemId || line.returnable_source_table_item_id)
  const ids = lines.flatMap(line => [ownId(line), keyId(line), source(line)])
  return [...new Set(ids)].filter(id => id > 0)
}

/** What makes two lines the same dish. Quantity, price and time are not part of it. */
export function stableTableItemIdentity(line: Fields): string {
  const variant = tableVariantIdentity521(line)
  return [
    idOf(line.productId || line.product_id),
    variant.variant_cloud_sync_key || variant.variant_sku || variant.variant_barcode || variant.variant_id || '',
    textOf(line.fraction_mode || line.fractionMode),
    textOf(line.name || line.item_name).toLowerCase(),
    textOf(line.notes).toLowerCase(),
    isSet(line.returnableCharge ?? line.returnable_charge) ? 1 : 0,
    idOf(line.returnableSourceProductId || line.returnable_source_product_id),
  ].join('|')
}

type TabLine = Fields & { tableItemId?: unknown; addedAt?: unknown; addedAtProvided?: unknown; productId?: unknown }

/**
 * A till that never heard that its order was stored sends it again. It gives each line the moment at which it was typed, and
 * nobody types the same product twice in one.
 */
export const isUnheard = (line: TabLine, row: Pick<TableItem, 'created_at' | 'product_id'>): boolean =>
  line.addedAtProvided === true && line.addedAt === row.created_at && idOf(line.productId) === idOf(row.product_id)

/**
 * Gives each line the stored row that it continues, oldest rows first; a row is continued once. Where the till's ids are
 * complete, the same dish ordered again is a new row: then nothing is matched by identity.
 */
export function reconcileTableItemReferences<Line extends TabLine>(
  lines: Line[],
  stored: readonly TableItem[],
  { matchByIdentity = true } = {},
): Line[] {
  const free = new Map(stored.map(row => [row.id, row]))
  const same = new Map(grouped(stored, stableTableItemIdentity))
  const alike = (line: Line) => {
    if (matchByIdentity) return same.get(stableTableItemIdentity(line))?.find(({ id }) => free.has(id))
    return ownId(line) ? undefined : [...free.values()].find(row => isUnheard(line, row))
  }
  for (const line of lines) {
    const row = free.get(ownId(line)) ?? free.get(keyId(line)) ?? alike(line)
    if (!row) continue
    free.delete(row.id)
    line.tableItemId = row.id
    if (line.addedAtProvided === false) line.addedAt = row.created_at
  }
  return lines
}
