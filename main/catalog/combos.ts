import { numberOf } from '../../common/fields'
import { comboMargin } from '../../common/pricing/financials'
import { deviceRoleState } from '../computer/role'
import type { Db } from '../database/connection'
import { products } from '../database/schema/catalog'
import { define } from '../database/schema/define'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { clearProductPages } from '../sale/pos/page-cache'
import { linkKits, noteKits, recomputeKit } from './kit-cost'
import { setComboFigures } from './price-and-stock/product'
import { forSale, type ProductRow, productById } from './product-rows'
import { comboItem, componentsOf, recipeSnapshotForProduct } from './recipes'

/*
 * A combo stores its cost, margin, stock and list of parts, and all of them follow from its components. The database
 * notes every product that changed in a way that could matter; before anybody reads, the combos concerned are
 * computed anew. No caller has to think of it.
 */

const watched = [
  'cost',
  'price',
  'tax_rate',
  'extra_costs_json',
  'stock',
  'stock_in_use',
  'package_quantity',
  'package_unit',
  'unit',
  'fraction_sale_enabled',
  'product_type',
  'name',
  'active',
  'deleted_at',
  'recipe_enabled',
  'recipe_items_json',
  'recipe_stock_mode',
  'recipe_allow_negative',
  'cloud_sync_key',
]

export function installComboLinks(db: Db): void {
  // Most products have nothing to do with combos, and a sale must not pay for them.
  const note = (row: string) => `BEGIN INSERT INTO combo_dirty523 (product_id) SELECT ${row}.id
    WHERE (${row}.recipe_enabled = 1
        OR EXISTS (SELECT 1 FROM combo_links523 WHERE component_id = ${row}.id OR combo_id = ${row}.id))
      AND NOT EXISTS (SELECT 1 FROM combo_dirty523 WHERE product_id = ${row}.id); END`
  // With a second size nobody knows which one a combo takes.
  const noteSize = (row: string) => `BEGIN INSERT INTO combo_dirty523 (product_id)
    SELECT DISTINCT component_id FROM combo_links523 WHERE component_id = ${row}.product_id
      AND NOT EXISTS (SELECT 1 FROM combo_dirty523 WHERE product_id = ${row}.product_id); END`
  db.exec(`
    CREATE TABLE IF NOT EXISTS combo_links523 (
      combo_id INTEGER NOT NULL, component_id INTEGER NOT NULL, PRIMARY KEY (combo_id, component_id));
    CREATE INDEX IF NOT EXISTS combo_links523_component ON combo_links523 (component_id);
    CREATE TABLE IF NOT EXISTS combo_dirty523 (product_id INTEGER PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS combo_errors523 (combo_id INTEGER PRIMARY KEY, message TEXT NOT NULL);`)
  const changed = watched.map(column => `NEW.${column} IS NOT OLD.${column}`).join(' OR ')
  const triggers = {
    combo_insert523: `AFTER INSERT ON products ${note('NEW')}`,
    combo_delete523: `AFTER DELETE ON products ${note('OLD')}`,
    combo_update523: `AFTER UPDATE OF ${watched.join(', ')} ON products WHEN ${changed} ${note('NEW')}`,
    combo_size_insert: `AFTER INSERT ON product_variants ${noteSize('NEW')}`,
    combo_size_delete: `AFTER DELETE ON product_variants ${noteSize('OLD')}`,
    combo_size_update: `AFTER UPDATE OF active ON product_variants WHEN NEW.active IS NOT OLD.active ${noteSize('NEW')}`,
  }
  for (const [name, body] of Object.entries(triggers)) define(db, 'TRIGGER', name, body)
  noteKits(db)
}

/** Links the combos of a file that has no links yet; from then on its changes are noted. `db` is the open company's. */
export function rebuildComboLinks(db: Db): void {
  db.transaction(() => {
    db.exec('DELETE FROM combo_links523')
    const combos = db.prepare<[], ProductRow>('SELECT * FROM products WHERE recipe_enabled = 1').all()
    for (const combo of combos) {
      linkComponents(db, combo)
      statement(db, 'INSERT OR IGNORE INTO combo_dirty523 (product_id) VALUES (?)').run(combo.id)
    }
    linkKits(db)
  })()
  refreshLinkedCombos()
}

function linkComponents(db: Db, combo: ProductRow): void {
  const link = statement(db, 'INSERT OR IGNORE INTO combo_links523 (combo_id, component_id) VALUES (?, ?)')
  for (const { componentProductId } of componentsOf(combo)) link.run(combo.id, componentProductId)
}

let flushing = false

/** Brings combos whose components changed up to date; answers with the ids of those that changed. */
export function refreshLinkedCombos(): number[] {
  if (flushing || !state.databaseOpen) return []
  const { db } = state
  if (!statement(db, 'SELECT 1 FROM combo_dirty523 LIMIT 1').get()) return []
  flushing = true
  try {
    const changed = db.transaction(() => flush(db))()
    if (changed.length) {
      clearProductPages()
      setSetting('storefront_pending_sync', '1')
    }
    return changed
  } finally {
    flushing = false
  }
}

function flush(db: Db): number[] {
  const combos = statement<{ id: number }>(
    db,
    `SELECT combo_id AS id FROM combo_links523 WHERE component_id IN (SELECT product_id FROM combo_dirty523)
     UNION SELECT p.id FROM products p JOIN combo_dirty523 d ON d.product_id = p.id WHERE p.recipe_enabled = 1
     UNION SELECT product_id FROM autoparts_product_relations
       WHERE product_id IN (SELECT product_id FROM combo_dirty523) AND relation_type = 'kit_component' AND active = 1`,
  ).all()
  const changedRecipes = statement<ProductRow>(
    db,
    'SELECT p.* FROM products p JOIN combo_dirty523 d ON d.product_id = p.id WHERE p.recipe_enabled = 1',
  ).all()
  statement(db, 'DELETE FROM combo_links523 WHERE combo_id IN (SELECT product_id FROM combo_dirty523)').run()
  statement(
    db,
    `DELETE FROM combo_errors523 WHERE combo_id IN (SELECT product_id FROM combo_dirty523)
       AND combo_id NOT IN (SELECT id FROM products WHERE recipe_enabled = 1)`,
  ).run()
  linkKits(db, 'AND product_id IN (SELECT product_id FROM combo_dirty523)')
  statement(db, 'DELETE FROM combo_dirty523').run()
  for (const combo of changedRecipes) linkComponents(db, combo)

  const changed = combos.filter(({ id }) => recompute(db, id)).map(({ id }) => id)
  // What was just written is no news for the next time, unless it is a part of something else.
  for (const { id } of combos)
    statement(
      db,
      `DELETE FROM combo_dirty523 WHERE product_id = @id
         AND NOT EXISTS (SELECT 1 FROM combo_links523 WHERE component_id = @id)`,
    ).run({ id })
  return changed
}

const near = (one: unknown, other: number, within: number) => Math.abs(numberOf(one) - other) < within

function recompute(db: Db, id: number): boolean {
  const combo = productById(id)
  const forgetError = () => statement(db, 'DELETE FROM combo_errors523 WHERE combo_id = ?').run(id)
  if (combo?.recipe_enabled !== 1) {
    forgetError()
    return combo !== undefined && recomputeKit(db, combo)
  }
  try {
    const recipe = recipeSnapshotForProduct(combo)
    forgetError()
    const buildable = combo.recipe_allow_negative === 1 ? recipe.maxBuildable : Math.max(0, recipe.maxBuildable)
    const cost = recipe.unitCost
    const margin = comboMargin(combo, cost)
    const stock = recipe.stockMode === 'manual' ? combo.stock : buildable
    const items = JSON.stringify(recipe.components.map(comboItem))
    const same =
      near(combo.cost, cost, 0.00005) &&
      near(combo.recipe_cost, cost, 0.00005) &&
      near(combo.margin_percent, margin, 0.00005) &&
      near(combo.stock, stock, 0.000001) &&
      combo.storefront_combo_items_json === items
    if (same) return false
    write(db, id, { cost, recipe_cost: cost, margin_percent: margin, stock, storefront_combo_items_json: items })
    return true
  } catch (error) {
    if (String((error as { code?: unknown }).code).startsWith('SQLITE_')) throw error
    statement(db, 'INSERT OR REPLACE INTO combo_errors523 (combo_id, message) VALUES (?, ?)').run(id, messageOf(error))
    // Nothing can be made of a recipe that does not work.
    if (combo.recipe_stock_mode === 'manual' || combo.stock === 0) return false
    write(db, id, { stock: 0 })
    return true
  }
}

/** A terminal shows the new figures but leaves it to the Host to tell the cloud. */
function write(db: Db, id: number, { cost, stock, ...shown }: Partial<ProductRow> & { stock: number }): void {
  setComboFigures(id, cost === undefined ? { stock } : { cost, stock })
  const resend = { updated_at: now(), cloud_payload_hash: '', cloud_synced_at: '' }
  const values = deviceRoleState().role === 'terminal' ? shown : { ...shown, ...resend }
  if (Object.keys(values).length) updateRow(db, products, id, values)
}

/** A combo that cannot be sold any more is told to the shop before a customer asks for it. */
export function stoppedComboNotices() {
  const stopped = statement<{ id: number; message: string }>(
    state.db,
    `SELECT products.id, message FROM combo_errors523 JOIN products ON products.id = combo_id
     WHERE ${forSale} ORDER BY products.natural_sort_key LIMIT 8`,
  ).all()
  return stopped.map(({ id, message }) => ({
    id: `combo-stopped-${id}`,
    category: 'failure' as const,
    type: 'warning' as const,
    title: 'Combo fora de venda',
    message,
    route: '/produtos',
    createdAt: now(),
    read: true,
  }))
}

/** The combos that use any of these products. */
export const combosUsing = (productIds: readonly number[]): number[] =>
  statement<{ id: number }>(
    state.db,
    `SELECT DISTINCT combo_id AS id FROM combo_links523 WHERE component_id IN (SELECT value FROM json_each(?))`,
  )
    .all(JSON.stringify(productIds))
    .map(({ id }) => id)
