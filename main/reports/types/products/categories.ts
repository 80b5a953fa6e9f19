/*
 * Lists the registered categories with their product counts, followed by category names that occur
 * only on products. Products are counted in the database by their trimmed names and matched to the
 * categories here, since a product holds names and not category ids.
 */
import type { ReportCategory } from '../../../../common/reports/products-sold'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'

/**
 * The columns carry no table name, so this fits only a query on one table; the join below spells
 * the same condition out for c.
 */
const listed = "active = 1 AND COALESCE(deleted_at, '') = ''"

type Used = { category: string; subcategory: string; products: number }
type Registered = { id: number; name: string; parent_id: number | null; parent_name: string }

/** Names are compared as the database writes them small: without regard to the case of plain letters. */
const small = (name: string) => name.trim().replace(/[A-Z]/g, letter => letter.toLowerCase())
const keyOf = (category: string, subcategory: string) => `${small(category)}\n${small(subcategory)}`

/** The categories that products can be chosen by: registered ones, and what products name besides. */
export function reportCategories(): ReportCategory[] {
  const { db } = state
  const used = statement<Used>(
    db,
    `SELECT TRIM(COALESCE(category, '')) AS category, TRIM(COALESCE(subcategory, '')) AS subcategory, COUNT(*) AS products
     FROM products WHERE ${listed} GROUP BY 1, 2`,
  ).all()
  // Holds two kinds of keys: a main category by its name alone, and a subcategory by both names
  // with a line break between them. A product in Roupas / Verão counts under both.
  const counts = new Map<string, number>()
  const texts = new Map<string, number>()
  const count = (to: Map<string, number>, key: string, products: number) => to.set(key, (to.get(key) ?? 0) + products)
  for (const { category, subcategory, products } of used) {
    count(counts, small(category), products)
    count(counts, keyOf(category, subcategory), products)
    count(texts, category || 'Sem categoria', products)
  }

  const registered = statement<Registered>(
    db,
    `SELECT c.id, c.name, c.parent_id, COALESCE(parent.name, '') AS parent_name
     FROM categories c LEFT JOIN categories parent ON parent.id = c.parent_id
     WHERE c.active = 1 AND COALESCE(c.deleted_at, '') = ''
     ORDER BY pdv_fold(COALESCE(parent.name, c.name)), c.parent_id IS NOT NULL, pdv_fold(c.name), c.id`,
  ).all()
  // Main categories only. Folding is broader than the comparison for counts: a product in "Agua"
  // adds nothing to a registered "Água", yet gets no row of its own either.
  const names = new Set(registered.filter(({ parent_id }) => !parent_id).map(({ name }) => foldSearchText(name)))
  const others = [...texts]
    .map(([name, products]) => ({ name, products, folded: foldSearchText(name) }))
    .filter(({ folded }) => !names.has(folded))
    .sort((one, other) => Number(one.folded > other.folded) - Number(one.folded < other.folded))
  return [
    ...registered.map(category => {
      // The parent's name is part of the key, so subcategories of the same name under different
      // parents keep separate counts.
      const { name, parent_id, parent_name } = category
      return { ...category, products: counts.get(parent_id ? keyOf(parent_name, name) : small(name)) ?? 0 }
    }),
    ...others.map(({ name, products }) => ({
      ...{ id: `legacy-${name}`, name, parent_id: null, parent_name: '', products },
      legacy: 1 as const,
    })),
  ]
}
