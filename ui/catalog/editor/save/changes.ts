import { packagePriceAfter } from '../../../../common/catalog/prices'
import { type Fields, idOf, isSet, listOf, numberOf } from '../../../../common/fields'
import { productFinancials } from '../../../../common/pricing/financials'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { cents } from '../../../../common/pricing/rounding'
import { type EditedProduct, type EditorMode, productIdOf } from '../product'
import { isSized } from '../variants/variants'
import { preparedProduct } from './prepare'

export type ProductChanges = {
  id: number
  data: Record<string, unknown>
  /** The variants that the editor was opened with. Those that came since are not its business. */
  variantIds?: number[]
}

/** Worked out from the parts of a combo. */
const comboFigures = ['cost', 'recipe_cost', 'margin_percent']
/** What a sized product says of itself follows its sizes. */
const sizedFigures = ['cost', 'price', 'stock', 'sale_unit_price']
/** Read with the product, for the screen only. */
const shownOnly = ['id', 'variants', 'return_product']
/** What somebody types who counts. */
const countedBy = ['stock', '_fraction_package_stock', '_fraction_loose_stock', 'package_quantity'] as const

/** The price as its field shows it: the suggested one as long as there is none. */
export const shownPrice = (product: Fields): number =>
  isSet(product.recipe_enabled)
    ? numberOf(product.price)
    : numberOf(product.price) || cents(productFinancials(product).suggested)

/** What is stored beside an edit: a price that stood in its field is one. */
export function withShownPrice(product: EditedProduct): EditedProduct {
  const price = shownPrice(product)
  if (price === numberOf(product.price)) return product
  return { ...product, price, ...(isSet(product.fraction_sale_enabled) && { sale_unit_price: price }) }
}

/**
 * What the operator changed of a product, and nothing that the editor merely loaded: meanwhile the tills sell it and
 * others edit it. Of a new product, all.
 */
export function productChanges(loaded: EditedProduct, edited: EditedProduct, mode: EditorMode): ProductChanges {
  const id = productIdOf(edited)
  if (!id) return { id: 0, data: wholeProduct(edited, mode) }
  const variants = variantChanges(listOf(loaded.variants), listOf(edited.variants))
  let data = difference(loaded, withShownPrice(edited), mode)
  // Stored as it is, the catalog would refuse every change of the product.
  if (loaded._unsound_boxes === true && (variants || Object.keys(data).length))
    data = { fraction_sale_enabled: 0, ...data }
  if (!variants) return { id, data }
  return { id, data: { ...data, variants }, variantIds: listOf(loaded.variants).map(variant => idOf(variant.id)) }
}

/** Never typed: they go with the value of a rule, and with the price. */
const followers = ['quantity_price_enabled', 'package_quantity_price_enabled', 'sale_unit_price']

/** How many fields a save would change. */
export function changedFields(loaded: EditedProduct, edited: EditedProduct, mode: EditorMode): number {
  const { variants, ...data } = productChanges(loaded, edited, mode).data
  const inSizes = listOf(variants).reduce(
    (sum, variant) => sum + Object.keys(variant).filter(field => field !== 'id').length,
    0,
  )
  const own = Object.keys(data).filter(field => !followers.includes(field))
  return own.length + (variants ? Math.max(1, inSizes) : 0)
}

function wholeProduct(edited: EditedProduct, mode: EditorMode): Record<string, unknown> {
  const data = preparedProduct(withShownPrice(edited), mode)
  delete data.id
  // Its field shows the name until somebody describes the service.
  if (data.product_type === 'service') data.service_description ||= data.name
  for (const field of workedOut(edited)) delete data[field]
  return { ...data, variants: listOf(edited.variants).map(columnsOf) }
}

function workedOut(product: EditedProduct): readonly string[] {
  if (!isSet(product.recipe_enabled)) return []
  return product.recipe_stock_mode === 'manual' ? comboFigures : [...comboFigures, 'stock']
}

function difference(loaded: EditedProduct, edited: EditedProduct, mode: EditorMode): Record<string, unknown> {
  const [before, after] = [preparedProduct(loaded, mode), preparedProduct(edited, mode)]
  const left = new Set([...workedOut(edited), ...shownOnly])
  if (isSized(edited)) for (const field of sizedFigures) left.add(field)
  if (!countedBy.some(field => !same(loaded[field], edited[field]))) left.add('stock')
  const changed = Object.keys(after).filter(field => !left.has(field) && !same(before[field], after[field]))
  // What is sold loose has one price under two names.
  if (isSet(after.fraction_sale_enabled) && changed.some(field => field === 'price' || field === 'sale_unit_price'))
    changed.push('price', 'sale_unit_price')
  // A box that follows is stored so by itself: whoever typed another price for it must be heard, were it the former one.
  const box = after.sale_package_price
  if (isSet(after.fraction_sale_enabled) && packagePriceAfter(before, after) !== box) changed.push('sale_package_price')
  return Object.fromEntries(changed.map(field => [field, after[field]]))
}

const same = (one: unknown, other: unknown): boolean =>
  one === other || JSON.stringify(one ?? '') === JSON.stringify(other ?? '')

/** The editor's own names begin with an underscore; what is sold of a size is its columns. */
const columnsOf = (variant: Fields): Record<string, unknown> => ({
  ...Object.fromEntries(
    Object.entries(variant).filter(([field]) => !field.startsWith('_') && field !== 'attributes' && field !== 'id'),
  ),
  attributes_json: JSON.stringify(parseProductAttributes(variant)),
})

/** The list with what was changed in each row; undefined when nothing was. */
function variantChanges(loaded: readonly Fields[], edited: readonly Fields[]): Record<string, unknown>[] | undefined {
  const before = new Map(loaded.map(variant => [idOf(variant.id), variant]))
  let changed = loaded.length !== edited.length
  const rows = edited.map((variant, at) => {
    const id = idOf(variant.id)
    const stored = before.get(id)
    changed ||= id !== idOf(loaded[at]?.id)
    if (!id || !stored) {
      changed = true
      return columnsOf(variant)
    }
    if (variant === stored) return { id }
    const [old, now] = [columnsOf(stored), columnsOf(variant)]
    const fields = Object.keys(now).filter(field => !same(old[field], now[field]))
    if (fields.length) changed = true
    return { id, ...Object.fromEntries(fields.map(field => [field, now[field]])) }
  })
  return changed ? rows : undefined
}
