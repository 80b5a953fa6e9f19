import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { isTakenBackStatus } from '../../../common/selling/sale-movements'
import { afterCatalogChange } from '../../catalog/after-change'
import { partsOfKits } from '../../catalog/kits'
import { differs } from '../../catalog/price-and-stock/sizes'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { soldStatus } from '../../sales-history/company-copy/rows'
import { moveGoods } from '../../stock/movement'

/*
 * Only the Host knows what a kit is made of. Another till sells one as a plain product, and its sale takes a whole kit from
 * a shelf that holds none. When the Host has copied that sale, it puts the kit back and takes the parts out, for every
 * computer. Each of these movements is known by sale, kit, product and step, so that a sale that is read again, from a
 * page that comes twice or into an older copy of this database, moves nothing twice.
 */

type Kit = { id: number; key: string; since: string }
/** What was moved for a sale so far, by product. */
type Moved = Map<number, { quantity: number; steps: number }>

const shortKey = (key: string) => key.slice(0, 16)

/** Brings the stock up to date with these sales of other registers, each in a transaction of its own. */
export function* settleSoldKits(rows: readonly Fields[]): Generator<void, void> {
  const kits = knownKits()
  if (!kits.size) return
  const moved = new Set<number>()
  for (const row of rows) {
    for (const id of state.db.transaction(() => settle(row, kits)).immediate()) moved.add(id)
    yield
  }
  if (moved.size)
    afterCatalogChange({
      ids: [...moved],
      reason: 'dos kits vendidos em outros caixas',
      source: 'host-history-kits',
      scopes: ['products', 'stock'],
    })
}

/**
 * Also those that are none any more: a sale of theirs may still be taken back. Most shops have no kit at all, so the
 * relations are read first and not the whole catalog.
 */
function knownKits(): Map<string, Kit> {
  const kits = statement<Kit>(
    state.db,
    `SELECT p.id, lower(trim(p.cloud_sync_key)) AS key, min(r.created_at) AS since
     FROM autoparts_product_relations r CROSS JOIN products p ON p.id = r.product_id
     WHERE r.relation_type = 'kit_component' AND length(trim(p.cloud_sync_key)) = 64 GROUP BY p.id`,
  ).all()
  return new Map(kits.map(kit => [shortKey(kit.key), kit]))
}

/** By the register's own clock: the cloud may write the hour in another way. */
const soldAtOf = (row: Fields): string => textOf(recordOf(row.payload).createdAt) || textOf(row.sold_at)

/** Answers which products moved. */
function settle(row: Fields, kits: ReadonlyMap<string, Kit>): number[] {
  const sale = textOf(row.local_uuid)
  const isOwn = statement(state.db, 'SELECT 1 FROM sales WHERE sync_uuid = ?').get(sale)
  if (isOwn) return []
  const sold = soldKits(row, kits)
  const before = movedFor(sale)
  const concerned = [...new Set([...sold.keys(), ...before.keys()])]
  return concerned.flatMap(key => {
    const kit = kits.get(key)
    const earlier: Moved = before.get(key) ?? new Map()
    // What was sold before it became a kit came from a shelf of its own.
    if (!kit || (!earlier.size && soldAtOf(row) < kit.since)) return []
    const wanted = wantedFor(kit, sold.get(key) ?? 0, earlier)
    // Before an older copy was put back all this may have been told. Then the cloud leaves it out, and its stock is read anew.
    if (soldAtOf(row) < getSetting('database_restored_at')) setSetting('stock_read_from_revision', 0)
    return [...wanted].flatMap(([product, quantity]) => {
      const { quantity: soFar, steps } = earlier.get(product) ?? { quantity: 0, steps: 0 }
      if (!differs(quantity, soFar)) return []
      moveGoods(product, quantity - soFar, {
        stamp: now(),
        // The sale itself travels from its register; this is a movement of its own.
        reason: `Kit vendido em outro caixa: ${textOf(row.sale_number)}`,
        syncKey: `${prefixOf(sale)}${key}:${keyOfPart(product)}:${steps + 1}`,
      })
      return product
    })
  })
}

/** How many of each kit the sale took, as its register told it. One that was taken back took none. */
function soldKits(row: Fields, kits: ReadonlyMap<string, Kit>): Map<string, number> {
  const sold = new Map<string, number>()
  if (isTakenBackStatus(soldStatus(row))) return sold
  for (const { catalogKey, measure, kind, delta } of listOf(recordOf(row.payload).stockMovements)) {
    const key = shortKey(textOf(catalogKey).toLowerCase())
    // As a part of a combo it was taken ready-made.
    if (!kits.has(key) || measure !== 'stock' || textOf(kind).startsWith('recipe')) continue
    sold.set(key, (sold.get(key) ?? 0) - numberOf(delta))
  }
  return sold
}

/**
 * How much of the kit and of each part is to be moved in all. Where parts were moved already it goes on with those: the kit
 * may be made of others today.
 */
function wantedFor(kit: Kit, sold: number, earlier: Moved): Map<number, number> {
  const kitsSoFar = earlier.get(kit.id)?.quantity ?? 0
  const wanted = new Map<number, number>([[kit.id, sold]])
  if (differs(kitsSoFar, 0)) {
    for (const [id, { quantity }] of earlier) if (id !== kit.id) wanted.set(id, (quantity / kitsSoFar) * sold)
    return wanted
  }
  const parts = (sold && partsOfKits(state.db, [kit.id]).get(kit.id)) || []
  // One that is no kit any more has a shelf of its own again.
  if (!parts.length) wanted.clear()
  for (const part of parts) wanted.set(part.component_product_id, -part.quantity * sold)
  return wanted
}

const prefixOf = (sale: string) => `kit-sale:${sale}:`

function keyOfPart(id: number): string {
  const key = statement<string>(state.db, 'SELECT lower(trim(cloud_sync_key)) FROM products WHERE id = ?')
    .pluck()
    .get(id)
  return shortKey((key as string) || '') || String(id)
}

function movedFor(sale: string): Map<string, Moved> {
  const prefix = prefixOf(sale)
  const rows = statement<{ product_id: number; quantity: number; sync_key: string }>(
    state.db,
    `SELECT product_id, quantity, sync_key FROM stock_adjustments
     WHERE sync_key >= ? AND sync_key < ? AND sync_key <> ''`,
  ).all(prefix, `${prefix.slice(0, -1)};`)
  const moved = new Map<string, Moved>()
  for (const { product_id, quantity, sync_key } of rows) {
    const key = sync_key.slice(prefix.length).split(':')[0]!
    const ofKit: Moved = moved.get(key) ?? new Map()
    const { quantity: soFar, steps } = ofKit.get(product_id) ?? { quantity: 0, steps: 0 }
    moved.set(key, ofKit.set(product_id, { quantity: soFar + quantity, steps: steps + 1 }))
  }
  return moved
}
