import { decimals } from '../../common/pricing/rounding'
import { deviceRoleState } from '../computer/role'
import type { Db } from '../database/connection'
import { products } from '../database/schema/catalog'
import { define } from '../database/schema/define'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { partsOfKits } from './kits'
import { setPrices } from './price-and-stock/prices'
import { differs } from './price-and-stock/sizes'
import type { ProductRow } from './product-rows'

/*
 * What a kit costs follows from its parts. The other computers know nothing of the parts: the cost that the catalog
 * carries is all that they have for a sale's profit. Kits are noted and linked like combos.
 */

export function noteKits(db: Db): void {
  const note = (event: string, row: string) =>
    define(
      db,
      'TRIGGER',
      `kit_${event.split(' ')[0]!.toLowerCase()}`,
      `AFTER ${event} ON autoparts_product_relations WHEN ${row}.relation_type = 'kit_component'
       BEGIN INSERT INTO combo_dirty523 (product_id) SELECT ${row}.product_id
         WHERE NOT EXISTS (SELECT 1 FROM combo_dirty523 WHERE product_id = ${row}.product_id); END`,
    )
  note('INSERT', 'NEW')
  note('UPDATE OF quantity, active', 'NEW')
  note('DELETE', 'OLD')
}

export const linkKits = (db: Db, among = ''): unknown =>
  statement(
    db,
    `INSERT OR IGNORE INTO combo_links523 (combo_id, component_id)
     SELECT product_id, related_product_id FROM autoparts_product_relations
     WHERE relation_type = 'kit_component' AND active = 1 ${among}`,
  ).run()

/** Answers whether it costs something else now. A terminal's products cost what the Host says. */
export function recomputeKit(db: Db, kit: ProductRow): boolean {
  const parts = partsOfKits(db, [kit.id]).get(kit.id)
  if (!parts || deviceRoleState().role === 'terminal') return false
  const cost = decimals(
    parts.reduce((sum, part) => sum + part.costPerKit, 0),
    4,
  )
  if (!differs(cost, kit.cost)) return false
  setPrices([kit.id], { cost })
  updateRow(db, products, kit.id, { updated_at: now(), cloud_payload_hash: '', cloud_synced_at: '' })
  return true
}
