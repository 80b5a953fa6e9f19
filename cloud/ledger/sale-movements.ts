/*
 * Turns a sale into the stock movements that the ledger applies. Movements that the register sent
 * are only normalised; without them, each item that is not a service is worked out from its
 * catalog product, as a plain line or as the parts of a recipe. Nothing here changes the stock,
 * but the keys must come out the same each time, since the ledger uses them to count a movement
 * once and to match it to its line.
 */
import { parsed } from '../../common/json'
import { number, record, records, text } from '../ask'
import type { CatalogRow, Company, Json, Movement } from '../state'

/** What a sale takes from stock. */

export const movementOf = (sent: Json): Movement => ({
  movementKey: text(sent.movementKey),
  catalogKey: text(sent.catalogKey).toLowerCase(),
  variantKey: text(sent.variantKey).toLowerCase(),
  measure: measureOf(sent),
  delta: number(sent.delta),
})

/**
 * `available_base` wins over the kind, and any measure not known here becomes `stock`.
 */
const measureOf = ({ measure, kind }: Json): string =>
  measure === 'available_base' ? 'available_base' : kind === 'recipe_component' ? 'packages' : 'stock'

/** The sold line that a movement belongs to. */
export const lineOf = ({ movementKey }: Movement): string => movementKey.replace(/:(stock|recipe:.*|combo-manual)$/, '')

/** A register that cannot name every movement of a sale sends none; they follow from its items and the catalog then. */
export function movementsOf(company: Company, sale: Json): Movement[] {
  const items = records(sale.items)
  const sizes = new Map(items.map(item => [text(item.itemKey), text(item.variantCloudSyncKey).toLowerCase()]))
  const sent = records(sale.stockMovements).map(movementOf)
  const movements =
    sent.length > 0
      ? sent
      : items
          .filter(item => !isService(item) && text(item.catalogKey))
          .flatMap(item => movementsOfItem(company.catalog.get(text(item.catalogKey).toLowerCase()), item))
  return movements.map(movement => {
    // The size's own key is added only where the movement names a size; it is tried before the
    // codes, which may have changed since.
    const variant = movement.variantKey && sizes.get(lineOf(movement))
    return variant ? { ...movement, variant } : movement
  })
}

const isService = (item: Json) =>
  [item.productType, item.fiscalItemType].some(type =>
    ['service', 'servico', 'serviço'].includes(text(type).toLowerCase()),
  )

function movementsOfItem(row: CatalogRow | undefined, item: Json): Movement[] {
  const itemKey = text(item.itemKey)
  // The sign is dropped, so -2 and 2 both take two pieces.
  const sold = Math.abs(number(item.quantity))
  const product = record(row?.product)
  const own = { catalogKey: text(item.catalogKey).toLowerCase(), variantKey: '', measure: 'stock' }
  if (number(product.recipe_enabled) === 1) {
    // Parts are taken in base units: 0.5 KG in a recipe sold twice gives -0.5 * 1000 * 2 = -1000.
    // A part without a catalog key gets its index instead, so that two such parts don't share a
    // movement key.
    const parts = records(parsed(product.recipe_items_json)).map((part, index) => ({
      movementKey: `${itemKey}:recipe:${text(part.componentCatalogKey) || index}`,
      catalogKey: text(part.componentCatalogKey).toLowerCase(),
      variantKey: '',
      measure: 'available_base',
      delta: -number(part.quantity) * baseUnits(part.unit) * sold,
    }))
    // A recipe leaves the product's own stock alone, except in manual mode, where the pieces sold
    // are taken from it too.
    if (product.recipe_stock_mode !== 'manual') return parts
    return [...parts, { ...own, movementKey: `${itemKey}:combo-manual`, delta: -sold }]
  }
  // The first code present wins, and the result, such as `barcode:789`, has the form in which the
  // shelf lists a size's codes.
  const variant = ['Barcode', 'Sku', 'Name'].find(field => text(item[`variant${field}`]))
  return [
    {
      ...own,
      movementKey: `${itemKey}:stock`,
      variantKey: variant ? `${variant.toLowerCase()}:${text(item[`variant${variant}`]).toLowerCase()}` : '',
      delta: -(Math.abs(number(item.stockQuantity)) || sold),
    },
  ]
}

/** Grams in a kilogram, millilitres in a litre. */
const baseUnits = (unit: unknown) => (['KG', 'L'].includes(text(unit).toUpperCase()) ? 1000 : 1)
