/*
 * Finds rows by name in the shop's database, products by a beginning and customers by the whole
 * name; if nothing matches, the result is undefined although the types deny it.
 */
import type { ProductRow } from '../../main/catalog/product-rows'
import { state } from '../../main/frame/state'

/** A product by how its name begins. */
export const productNamed = (start: string): ProductRow =>
  state.db
    .prepare<[string], ProductRow>("SELECT * FROM products WHERE name LIKE ? || '%' ORDER BY id LIMIT 1")
    .get(start)!

type Customer = { id: number; name: string; phone: string }

export const customerNamed = (name: string): Customer =>
  state.db.prepare<[string], Customer>('SELECT id, name, phone FROM customers WHERE name = ?').get(name)!
