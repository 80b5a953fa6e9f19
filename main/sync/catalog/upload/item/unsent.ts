import { unsentProduct } from '../../../../catalog/keys/indexes'
import { statement } from '../../../../database/statements'
import { state } from '../../../../frame/state'
import { inTurns } from '../../../../frame/turns'

export type Wanted = {
  /** Leaves out what is not for sale; a deletion is told in any case. */
  activeOnly?: boolean
  /** Also what the cloud has. */
  force?: boolean
}

/** A product whose row from the cloud waits for a decision waits too; its deletion is one. */
const scope = ({ activeOnly }: Wanted) => `(COALESCE(deleted_at, '') <> '' AND length(trim(cloud_sync_key)) = 64
  OR COALESCE(deleted_at, '') = '' ${activeOnly ? 'AND +active = 1' : ''}
    AND NOT EXISTS (SELECT 1 FROM catalog_sync_conflicts WHERE catalog_key = products.cloud_sync_key))`

/** The products that the cloud may not have as they are, by id, after this one. There may be more than `most`. */
export async function unsentProducts(after: number, most: number, wanted: Wanted): Promise<number[]> {
  const { db } = state
  const work = wanted.force ? '1' : unsentProduct
  const found = statement<number>(
    db,
    `SELECT id FROM products WHERE ${work} AND id > ? AND ${scope(wanted)} ORDER BY id LIMIT ?`,
  )
    .pluck()
    .all(after, most) as number[]
  if (wanted.force) return found
  const last = found.length < most ? Number.MAX_SAFE_INTEGER : found.at(-1)!
  const byVariant = await inTurns(changedByVariant(after, last, wanted))
  return [...new Set([...found, ...byVariant])].sort((one, other) => one - other).slice(0, most)
}

const variantsAtOnce = 2000

/** Sizes and their photos change without their product. All of them are looked at, some in each turn. */
function* changedByVariant(after: number, last: number, wanted: Wanted): Generator<unknown, number[]> {
  const { db } = state
  const end = statement<number>(
    db,
    `SELECT product_id FROM product_variants WHERE product_id > ? ORDER BY product_id LIMIT 1 OFFSET ${variantsAtOnce}`,
  ).pluck()
  const changed = statement<number>(
    db,
    `SELECT id FROM products WHERE id IN (SELECT product_id FROM product_variants WHERE product_id > ? AND product_id <= ?)
       AND EXISTS (SELECT 1 FROM product_variants v WHERE v.product_id = products.id
         AND (v.updated_at > products.cloud_synced_at OR (COALESCE(v.image_path, '') <> ''
           AND SUBSTR(v.image_path, 1, 4) <> 'http' AND COALESCE(v.cloud_image_url, '') = '')))
       AND ${scope(wanted)}`,
  ).pluck()
  const found: number[] = []
  for (let from = after; from < last; ) {
    const to = Math.min(last, (end.get(from) as number | undefined) ?? last)
    found.push(...(changed.all(from, to) as number[]))
    from = to
    yield
  }
  return found
}

/** Of these, the ones that may be sent: for somebody who waits for them. */
export const sendableAmong = (ids: readonly number[], wanted: Wanted): number[] =>
  statement<number>(
    state.db,
    `SELECT id FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${scope(wanted)} ORDER BY id`,
  )
    .pluck()
    .all(JSON.stringify(ids)) as number[]

/** Whether a product was changed after this moment and is still to be sent. */
export const waitsSince = (moment: string): boolean =>
  statement(state.db, `SELECT 1 FROM products WHERE ${unsentProduct} AND updated_at >= ? LIMIT 1`).get(moment) !==
  undefined
