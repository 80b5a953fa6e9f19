import { type Fields, idOf, listOf, positive, textOf } from '../fields'
import { cleanCatalogKey, sharedCatalogText } from './identity'

/*
 * A combo names its parts. The numbers of products mean nothing on another computer, so it leaves this one with what its
 * parts are known by everywhere, and finds them by that where it arrives.
 */

/** A combo's part as it travels. The order of the fields is compared between computers. */
export type CloudPart = {
  componentCatalogKey: string
  componentBarcode: string
  componentSku: string
  componentName: string
  componentUnit: string
  quantity: number
  unit: string
  notes: string
}

/** The same part as it is stored here; an old number that nobody could confirm stays a hint. */
export type LocalPart = CloudPart & { componentProductId?: number; legacyComponentProductId?: number }

const quantityOf = (entry: Fields) => positive(entry.quantity ?? entry.qty)

/** The product's number, as each version of the program has written it. */
export const partIdOf = (entry: Fields): number =>
  idOf(entry.componentProductId) ||
  idOf(entry.component_product_id) ||
  idOf(entry.productId) ||
  idOf(entry.product_id) ||
  idOf(entry.id)

const numericHint = (entry: Fields) =>
  idOf(entry.legacyComponentProductId) || idOf(entry.legacy_component_product_id) || partIdOf(entry)

/** The same part in the combo's list for the online shop: it tells a name and a unit that the recipe may lack. */
function companionOf(entry: Fields, place: number, shown: readonly Fields[]): Fields {
  const hint = numericHint(entry)
  const same = hint && shown.find(({ code, productId, product_id }) => idOf(code || productId || product_id) === hint)
  return same || shown[place] || {}
}

type Hints = Omit<CloudPart, 'quantity' | 'unit' | 'notes'>

const hintsOf = (entry: Fields, companion: Fields): Hints => ({
  componentCatalogKey: cleanCatalogKey(
    entry.componentCatalogKey || entry.component_catalog_key || entry.catalogKey || entry.catalog_key,
  ),
  componentBarcode: textOf(entry.componentBarcode || entry.component_barcode || entry.barcode),
  componentSku: textOf(entry.componentSku || entry.component_sku || entry.sku),
  componentName: textOf(entry.componentName || entry.component_name || companion.name),
  componentUnit: textOf(entry.componentUnit || entry.component_unit || companion.unit).toUpperCase(),
})

const identified = (hints: Hints) =>
  Boolean(hints.componentCatalogKey || hints.componentBarcode || hints.componentSku || hints.componentName)

/** What a product says of itself; where it says nothing, the hint holds. */
const named = (product: Fields | undefined, hints: Hints): Hints => ({
  componentCatalogKey: cleanCatalogKey(product?.cloud_sync_key) || hints.componentCatalogKey,
  componentBarcode: textOf(product?.barcode) || hints.componentBarcode,
  componentSku: textOf(product?.sku) || hints.componentSku,
  componentName: textOf(product?.name) || hints.componentName,
  componentUnit: (textOf(product?.unit) || textOf(product?.package_unit) || hints.componentUnit).toUpperCase(),
})

const amounts = (entry: Fields, companion: Fields) => ({
  quantity: quantityOf(entry),
  unit: (textOf(entry.unit) || textOf(companion.unit) || 'UN').toUpperCase(),
  notes: textOf(entry.notes).slice(0, 200),
})

/** The recipe without numbers of this computer. `products`: those that it names. */
export function cloudRecipeItems(recipe: unknown, products: readonly Fields[], shown: unknown = []): CloudPart[] {
  const byId = new Map(products.map(product => [idOf(product.id), product]))
  const companions = listOf(shown)
  return listOf(recipe).flatMap((entry, place) => {
    const companion = companionOf(entry, place, companions)
    const hints = named(byId.get(partIdOf(entry)), hintsOf(entry, companion))
    return quantityOf(entry) > 0 && identified(hints) ? [{ ...hints, ...amounts(entry, {}) }] : []
  })
}

/** This computer's products by what they are known by everywhere. */
export type PartsBy = Record<'key' | 'barcode' | 'sku' | 'name', (wanted: string) => readonly Fields[]>

/** The first mark that fits exactly one product decides. Two of them are none: nobody may guess. */
function findLocalComponent(parts: PartsBy, hints: Hints): Fields | undefined {
  const only = (found: readonly Fields[]) => (found.length === 1 ? found[0] : undefined)
  const by = (mark: keyof PartsBy, wanted: string) => (wanted ? only(parts[mark](wanted)) : undefined)
  const byNameAndUnit = () => {
    const unit = sharedCatalogText(hints.componentUnit)
    const same = (product: Fields) => [product.unit, product.package_unit].some(own => sharedCatalogText(own) === unit)
    return hints.componentName && unit ? only(parts.name(hints.componentName).filter(same)) : undefined
  }
  return (
    by('key', hints.componentCatalogKey) ??
    by('barcode', hints.componentBarcode) ??
    by('sku', hints.componentSku) ??
    byNameAndUnit() ??
    by('name', hints.componentName)
  )
}

/** The recipe with the numbers that its parts have on this computer. */
export function localizeRecipeItems(recipe: unknown, parts: PartsBy, shown: unknown = []): LocalPart[] {
  const companions = listOf(shown)
  return listOf(recipe).flatMap((entry, place) => {
    if (!quantityOf(entry)) return []
    const companion = companionOf(entry, place, companions)
    const hints = hintsOf(entry, companion)
    const product = findLocalComponent(parts, hints)
    const hint = numericHint(entry)
    return [
      {
        ...named(product, hints),
        ...amounts(entry, companion),
        ...(product ? { componentProductId: idOf(product.id) } : hint ? { legacyComponentProductId: hint } : {}),
      },
    ]
  })
}

/** Whether a part is named by anything that other computers know. */
export const isStableRecipeRow = (entry: Fields): boolean => identified(hintsOf(entry, {}))

/** Whether some part of the recipe is no product of this computer. */
export const hasUnresolvedRecipeItems = (recipe: unknown): boolean =>
  listOf(recipe).some(entry => quantityOf(entry) > 0 && !idOf(entry.componentProductId))
