import { textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** A product that is for sale, as the search sees it. */
export type SearchEntry = {
  id: number
  /** Sorts "Item 2" before "Item 10". */
  order: string
  /** Name, category, brand and variants, then all codes, folded. The name comes first. */
  text: string
  /** How much of the text stands before the codes. */
  words: number
  category: string
  collection: string
  gender: string
}

type Row = {
  id: number
  natural_sort_key: string
  name: string
  category: string | null
  brand: string | null
  variants: string | null
  codes: string | null
  variant_codes: string | null
  fashion_collection: string | null
  fashion_gender: string | null
}

type Index = { db: Db; seq: number; entries: SearchEntry[] }
let index: Index | null = null

const read = (db: Db, which: string, ...values: unknown[]): SearchEntry[] =>
  statement<Row>(
    db,
    `SELECT id, natural_sort_key, name, category, brand, fashion_collection, fashion_gender,
       concat_ws(char(10), barcode, sku, scale_code, sale_unit_barcode, sale_package_barcode, part_number,
         manufacturer_code, oem_code, cross_reference) AS codes,
       (SELECT group_concat(v.name, char(10)) FROM product_variants v
        WHERE v.product_id = products.id AND v.active = 1) AS variants,
       (SELECT group_concat(concat_ws(char(10), v.sku, v.barcode), char(10)) FROM product_variants v
        WHERE v.product_id = products.id AND v.active = 1) AS variant_codes
     FROM products WHERE ${which} AND active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY natural_sort_key, id`,
  )
    .all(...values)
    .map(entryOf)

/** Folding is most of the work, so each product is folded once. */
function entryOf(row: Row): SearchEntry {
  const { name, category, brand, variants, codes, variant_codes } = row
  const words = foldSearchText(`${name}\n${category ?? ''}\n${brand ?? ''}\n${variants ?? ''}`)
  return {
    id: row.id,
    order: row.natural_sort_key,
    text: `${words}\n${foldSearchText(`${codes ?? ''}\n${variant_codes ?? ''}`)}`,
    words: words.length,
    category: textOf(row.category),
    collection: textOf(row.fashion_collection),
    gender: textOf(row.fashion_gender),
  }
}

/** Above this many changes, as after an import, reading everything again is quicker. */
const mostSingleChanges = 500

const lastChange = (db: Db): number =>
  statement<{ seq: number }>(db, 'SELECT COALESCE(max(seq), 0) AS seq FROM pos_search_changes').get()!.seq

/** Every product for sale in the order of the grid, brought up to date by what changed since the last search. */
function searchEntries(): readonly SearchEntry[] {
  const { db } = state
  const seq = lastChange(db)
  if (index?.db === db && index.seq === seq) return index.entries
  const entries = (index?.db === db && withChanges(index)) || read(db, 'TRUE')
  // What is read within a transaction may still be taken back.
  if (!db.inTransaction) index = { db, seq, entries }
  return entries
}

function withChanges({ db, seq, entries }: Index): SearchEntry[] | null {
  const changes = statement<{ id: number }>(db, 'SELECT product_id AS id FROM pos_search_changes WHERE seq > ?').all(
    seq,
  )
  if (changes.length > mostSingleChanges) return null
  const ids = changes.map(({ id }) => id)
  const gone = new Set(ids)
  const kept = entries.filter(entry => !gone.has(entry.id))
  for (const entry of read(db, 'id IN (SELECT value FROM json_each(?))', JSON.stringify(ids)))
    kept.splice(placeOf(entry, kept), 0, entry)
  return kept
}

function placeOf(entry: SearchEntry, entries: readonly SearchEntry[]): number {
  let [low, high] = [0, entries.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (before(entries[middle]!, entry)) low = middle + 1
    else high = middle
  }
  return low
}

// By code units, as the database compares texts of one case without accents.
const before = (one: SearchEntry, other: SearchEntry) =>
  one.order < other.order || (one.order === other.order && one.id < other.id)

const sliceSize = 2500
const slice = 'SELECT id FROM products WHERE id > ? ORDER BY id LIMIT ?'

/** Reads the catalog in slices, so that the first search finds it ready and no sale waits for it. */
export async function warmSearchIndex(): Promise<void> {
  const { db } = state
  if (index?.db === db) return
  const seq = lastChange(db)
  const entries: SearchEntry[] = []
  for (let last = 0; ; ) {
    entries.push(...read(db, `id IN (${slice})`, last, sliceSize))
    const next = statement<{ id: number | null }>(db, `SELECT max(id) AS id FROM (${slice})`).get(last, sliceSize)!.id
    if (next === null) break
    last = next
    await new Promise(resume => setImmediate(resume))
    // Somebody searched meanwhile, or another company is open.
    if (!db.open || state.db !== db || index?.db === db) return
  }
  index = { db, seq, entries: entries.sort((one, other) => (before(one, other) ? -1 : 1)) }
}

export const forgetSearchIndex = (): void => {
  index = null
}

/** Every product whose text holds all words of a folded search, in the order of the grid. */
export function eachMatch(search: string, found: (entry: SearchEntry) => void): void {
  const words = search.split(/\s+/).filter(Boolean)
  const holds = (text: string) => {
    for (const word of words) if (!text.includes(word)) return false
    return true
  }
  for (const entry of searchEntries()) if (holds(entry.text)) found(entry)
}
