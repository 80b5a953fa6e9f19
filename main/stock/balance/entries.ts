/*
 * Reads stock from the database as flat entries and filters them in two stages. The product query
 * applies the filters on ids, categories, collections, genders and search text, and its rows may
 * then be swapped for one row per active size. Size, color, unit and stock status are tested last,
 * in memory, because they depend on which kind of row is left. Both kinds share one shape, so a
 * caller need not know which it got.
 */
import { numberOf, textOf } from '../../../common/fields'
import { parseProductAttributes } from '../../../common/pricing/fractions'
import { foldSearchText } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { countedGoods } from '../alerts/threshold'

/** What is counted: every list is empty where nothing is left out. */
export type BalanceFilter = {
  productIds?: readonly number[]
  supplierIds?: readonly number[]
  categories?: readonly string[]
  subcategories?: readonly string[]
  collections?: readonly string[]
  genders?: readonly string[]
  sizes?: readonly string[]
  colors?: readonly string[]
  search?: string
  unit?: string
  stockStatus?: 'all' | 'low' | 'zero' | 'negative' | 'available'
}

/** One stock: of a product, or of one of its sizes. */
export type BalanceEntry = {
  id: number
  name: string
  category: string
  subcategory: string
  collection: string
  gender: string
  supplier: string
  size: string
  color: string
  unit: string
  stock: number
  minimum: number
  cost: number
  price: number
}

/**
 * Entries past the first thousand of a list are dropped without an error.
 */
const mostChosen = 1000

/** What was chosen, each once. */
const chosen = (list: unknown): string[] =>
  Array.isArray(list) ? [...new Set(list.map(textOf))].filter(Boolean).slice(0, mostChosen) : []

/**
 * NULL, empty and blank columns all become the label, so filtering by 'Sem categoria' finds the
 * products that have no category.
 */
const named = (column: string, otherwise: string) => `COALESCE(NULLIF(trim(products.${column}), ''), '${otherwise}')`
const category = named('category', 'Sem categoria')
const subcategory = named('subcategory', 'Sem subcategoria')
const collection = named('fashion_collection', 'Sem coleção')
const gender = named('fashion_gender', 'Não informado')

/** The stocks that a filter keeps. Sizes are told apart where somebody asks for them. */
export function balanceEntries(filter: BalanceFilter, bySize: boolean): BalanceEntry[] {
  const { db } = state
  // An empty list arrives as the text '[]' and switches its condition off. The choices are bound
  // as JSON arrays of strings, so productIds [7, 7, 9] becomes ["7","9"], and the id columns are
  // cast to text to compare equal. NOCASE on the left side decides how IN compares categories and
  // subcategories; collections and genders must match in case.
  const among = (expression: string, list: string) =>
    `(@${list} = '[]' OR ${expression} IN (SELECT value FROM json_each(@${list})))`
  const products = statement<BalanceEntry>(
    db,
    `SELECT products.id, products.name, ${category} AS category, ${subcategory} AS subcategory,
       ${collection} AS collection, ${gender} AS gender, COALESCE(NULLIF(s.name, ''), 'Sem fornecedor') AS supplier,
       '' AS size, '' AS color, COALESCE(NULLIF(upper(trim(products.unit)), ''), 'UN') AS unit,
       products.stock, products.min_stock AS minimum, products.cost, products.price
     FROM products LEFT JOIN suppliers s ON s.id = products.supplier_id
     WHERE ${countedGoods}
       AND ${among('CAST(products.id AS TEXT)', 'productIds')}
       AND ${among('CAST(products.supplier_id AS TEXT)', 'supplierIds')}
       AND ${among(`${category} COLLATE NOCASE`, 'categories')}
       AND ${among(`${subcategory} COLLATE NOCASE`, 'subcategories')}
       AND ${among(collection, 'collections')} AND ${among(gender, 'genders')}
       AND (@term = '' OR instr(pdv_fold(
         concat_ws(' ', products.name, products.sku, products.barcode, products.category, s.name)), @term) > 0)
     ORDER BY products.id`,
  ).all({
    productIds: JSON.stringify(chosen(filter.productIds)),
    supplierIds: JSON.stringify(chosen(filter.supplierIds)),
    categories: JSON.stringify(chosen(filter.categories)),
    subcategories: JSON.stringify(chosen(filter.subcategories)),
    collections: JSON.stringify(chosen(filter.collections)),
    genders: JSON.stringify(chosen(filter.genders)),
    term: foldSearchText(textOf(filter.search).slice(0, 180)),
  })
  // Choosing a size or a color forces the split even when bySize is false, since product rows
  // carry both fields empty and would never match. After the split, a product without an active
  // size has no entry at all.
  const [sizes, colors] = [chosen(filter.sizes), chosen(filter.colors)]
  const entries =
    bySize || sizes.length || colors.length
      ? sizesOf(products).filter(
          entry => (!sizes.length || sizes.includes(entry.size)) && (!colors.length || colors.includes(entry.color)),
        )
      : products
  const unit = textOf(filter.unit).toUpperCase()
  // No status means 'all'. A status that the table lacks has no test, so nothing is kept.
  const holds = stockStatuses[filter.stockStatus || 'all']
  return entries.filter(entry => (!unit || entry.unit === unit) && holds?.(entry))
}

/**
 * The groups overlap: stock 0 with minimum 0 is both low and zero, and stock -1 with that minimum
 * is low and negative.
 */
const stockStatuses: Record<string, ((entry: BalanceEntry) => boolean) | undefined> = {
  all: () => true,
  low: ({ stock, minimum }) => stock <= minimum,
  zero: ({ stock }) => stock === 0,
  negative: ({ stock }) => stock < 0,
  available: ({ stock }) => stock > 0,
}

type Size = { product_id: number; stock: number; cost: number; price: number; attributes_json: string | null }

/** The portions of a product that is sold loose have no stock of their own, so they are no sizes. */
function sizesOf(products: readonly BalanceEntry[]): BalanceEntry[] {
  // The size query reads the sizes of all products, so this map also carries the product filters
  // over: a size whose product was filtered out finds nothing here and is skipped.
  const byId = new Map(products.map(product => [product.id, product]))
  const sizes = statement<Size>(
    state.db,
    `SELECT v.product_id, v.stock, v.cost, v.price, v.attributes_json
     FROM product_variants v JOIN products p ON p.id = v.product_id
     WHERE v.active = 1 AND p.fraction_sale_enabled <> 1 ORDER BY v.product_id, v.sort_order, v.id`,
  ).all()
  return sizes.flatMap(size => {
    const product = byId.get(size.product_id)
    if (!product) return []
    const attributes = parseProductAttributes(size)
    // Name, category, unit and minimum come from the product. A size with 3 left is therefore low
    // under a product minimum of 5, even if the product as a whole holds 12.
    return {
      ...product,
      size: textOf(attributes.size) || 'Sem tamanho',
      color: textOf(attributes.color) || 'Sem cor',
      stock: numberOf(size.stock),
      // A size without a cost or price has its product's.
      cost: size.cost || product.cost,
      price: size.price || product.price,
    }
  })
}
