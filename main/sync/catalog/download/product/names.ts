import { textOf } from '../../../../../common/fields'
import { categories } from '../../../../database/schema/catalog'
import { suppliers } from '../../../../database/schema/stock'
import { statement } from '../../../../database/statements'
import { insertRow } from '../../../../database/write-row'
import { messageOf } from '../../../../frame/failure'
import { state } from '../../../../frame/state'

/*
 * Suppliers and categories travel by name. Thousands of products share a few of them, so they are read once for a whole
 * turn of products.
 */

export type KnownNames = { suppliers?: Map<string, number>; categories?: Set<string> }

export function sharedCatalogSupplierId(value: unknown, stamp: string, known: KnownNames): number | null {
  const name = textOf(value)
  if (!name) return null
  const { db } = state
  if (!known.suppliers) {
    const rows = statement<{ id: number; name: string }>(db, 'SELECT id, name FROM suppliers ORDER BY id DESC').all()
    known.suppliers = new Map(rows.map(supplier => [textOf(supplier.name).toLowerCase(), supplier.id]))
  }
  const stored = known.suppliers.get(name.toLowerCase())
  if (stored) return stored
  const id = insertRow(db, suppliers, { name, active: 1, created_at: stamp, updated_at: stamp })
  known.suppliers.set(name.toLowerCase(), id)
  return id
}

/** A product's category is its name; the list of categories gets it when it is new. */
export function ensureCategory(value: unknown, stamp: string, known: KnownNames): void {
  const name = textOf(value)
  if (!name) return
  const { db } = state
  known.categories ??= new Set(
    statement<{ name: string }>(db, "SELECT name FROM categories WHERE COALESCE(deleted_at, '') = ''")
      .all()
      .map(category => textOf(category.name).toLowerCase()),
  )
  if (known.categories.has(name.toLowerCase())) return
  known.categories.add(name.toLowerCase())
  try {
    insertRow(db, categories, { name, color: '#1463ff', created_at: stamp, updated_at: stamp })
  } catch (error) {
    // A deleted category still has the name. The product keeps it all the same.
    if (!/unique/i.test(messageOf(error))) throw error
  }
}
