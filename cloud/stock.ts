/*
 * Turns a sale into stock movements and applies each movement key to the catalog once. takeSale
 * gets the list from movementsOf, either as the register sent it or worked out from items and
 * recipes, and passes it through moveOnce to move. What was applied stays in the sale's taken
 * list, which a later cancellation reverses. The keys in company.movements are the shared memory
 * that makes a repeated sending harmless, so a movement must carry the same key each time.
 */
import { number, record, records, text } from './ask'
import type { CatalogRow, Company, Json, Movement } from './state'

/** The company's stock ledger: what every register sold or counted reaches each product once. */

const cancelled = new Set([
  'cancelled',
  'canceled',
  'cancelada',
  'cancelado',
  'voided',
  'refunded',
  'estornada',
  'estornado',
])

type SaleOutcome = { uuid: string; applied: number; unknownProducts: string[] }

/** A sale takes its whole stock or none: with a product that the catalog lacks it waits. */
export function takeSale(company: Company, deviceId: string, sale: Json): SaleOutcome {
  const uuid = text(sale.syncUuid)
  // A sale that comes again keeps its earlier record, and with it the taken list that a
  // cancellation needs.
  const known = company.sales.get(uuid) ?? { uuid, deviceId, record: {}, taken: [] }
  company.sales.set(uuid, known)

  if (cancelled.has(text(sale.status).toLowerCase())) {
    // This calls move directly, because moveOnce would refuse keys that were already applied.
    for (const movement of known.taken) move(company, { ...movement, delta: -movement.delta })
    // A sale cancelled before it ever came here took nothing, and nothing may take its stock later.
    for (const movement of movementsOf(company, sale)) company.movements.add(movement.movementKey)
    // With the list emptied, a second cancellation gives nothing back.
    known.taken = []
    return { uuid, applied: 0, unknownProducts: [] }
  }

  const movements = movementsOf(company, sale)
  // All products are checked before the first movement, so a waiting sale has spent no keys and
  // can be sent again whole.
  const unknownProducts = movements.map(movement => movement.catalogKey).filter(key => !company.catalog.has(key))
  if (unknownProducts.length > 0) return { uuid, applied: 0, unknownProducts }
  // The filter also does the work: moveOnce changes the stock and keeps only what was new. A sale
  // sent twice adds nothing to taken the second time.
  const fresh = movements.filter(movement => moveOnce(company, movement))
  known.taken.push(...fresh)
  return { uuid, applied: fresh.length, unknownProducts }
}

export const movementOf = (sent: Json): Movement => ({
  movementKey: text(sent.movementKey),
  catalogKey: text(sent.catalogKey).toLowerCase(),
  variantKey: text(sent.variantKey),
  measure: sent.measure === 'available_base' ? 'available_base' : 'stock',
  delta: number(sent.delta),
})

/** False when the key was applied before. */
export function moveOnce(company: Company, movement: Movement): boolean {
  if (company.movements.has(movement.movementKey)) return false
  // The key is spent even if move then finds no product, so a caller that wants to wait must look
  // in the catalog first.
  company.movements.add(movement.movementKey)
  move(company, movement)
  return true
}

function move(company: Company, { catalogKey, variantKey, measure, delta }: Movement): void {
  const row = company.catalog.get(catalogKey)
  if (!row) return
  // The changes go into a copy that replaces row.product at the end; the former object keeps its
  // own stock.
  const product = { ...row.product }
  if (measure === 'available_base') Object.assign(product, openPackages(product, delta))
  else product.stock = millionth(number(product.stock) + delta)
  if (variantKey) {
    // A size's stock moves together with the product's total; if no variant answers to the key,
    // only the product changes.
    product.variants = records(product.variants).map(variant =>
      variantKeys(variant).includes(variantKey)
        ? { ...variant, stock: millionth(number(variant.stock) + delta) }
        : variant,
    )
  }
  row.product = product
  row.stockRevision = ++company.catalogRevision
}

/**
 * Rounding to six decimals keeps float noise from piling up: 0.1 + 0.2 is stored as 0.3.
 */
const millionth = (value: number) => Math.round(value * 1e6) / 1e6

const variantKeys = (variant: Json): string[] => [
  ...['barcode', 'sku', 'name'].map(field => `${field}:${text(variant[field]).toLowerCase()}`),
  `id:${text(variant.catalogKey).toLowerCase()}`,
  `id:${text(variant.id)}`,
]

const baseUnits = (unit: unknown) => (['KG', 'L'].includes(text(unit).toUpperCase()) ? 1000 : 1)

/** Takes from the package in use, and opens the next one when it is empty. */
function openPackages(product: Json, delta: number): { stock: number; stock_in_use: number } {
  const size = Math.max(1e-6, number(product.package_quantity) || 1) * baseUnits(product.package_unit || product.unit)
  // Stock includes the opened package, and stock_in_use is what was already taken from it. With 3
  // packages of 1000, 200 in use and a delta of -900, 1900 remain: 2 packages, 100 in use.
  const available = number(product.stock) * size - Math.max(0, number(product.stock_in_use)) + delta
  // The tiny subtraction keeps a rounding error just above a whole package from counting as one
  // more.
  let stock = Math.ceil((available - 1e-9) / size)
  let inUse = stock * size - available
  if (Math.abs(inUse) < 5e-7) inUse = 0
  // A package used up to within rounding is closed: 999.9999997 of 1000 in use becomes one package
  // less and nothing in use.
  if (inUse >= size - 5e-7) {
    stock--
    inUse = 0
  }
  return { stock: millionth(stock), stock_in_use: Math.max(0, millionth(inUse)) }
}

const isService = (item: Json) =>
  [item.productType, item.fiscalItemType].some(type =>
    ['service', 'servico', 'serviço'].includes(text(type).toLowerCase()),
  )

/** A register that cannot name every movement of a sale sends none; they follow from its items and the catalog then. */
function movementsOf(company: Company, sale: Json): Movement[] {
  const sent = records(sale.stockMovements).map(movementOf)
  if (sent.length > 0) return sent
  return records(sale.items)
    .filter(item => !isService(item) && text(item.catalogKey))
    .flatMap(item => movementsOfItem(company.catalog.get(text(item.catalogKey).toLowerCase()), item))
}

function movementsOfItem(row: CatalogRow | undefined, item: Json): Movement[] {
  const itemKey = text(item.itemKey)
  const sold = Math.abs(number(item.quantity))
  const product = record(row?.product)
  if (number(product.recipe_enabled) === 1) {
    // A product with a recipe moves its components and not itself. A part of 0.2 KG in 3 sold
    // pieces takes 600.
    return parts(product.recipe_items_json).map((part, index) => ({
      movementKey: `${itemKey}:recipe:${text(part.componentCatalogKey) || index}`,
      catalogKey: text(part.componentCatalogKey).toLowerCase(),
      variantKey: '',
      measure: 'available_base',
      delta: -number(part.quantity) * baseUnits(part.unit) * sold,
    }))
  }
  // The first mark present wins, and it is written in the form that variantKeys builds, such as
  // "barcode:789".
  const variant = ['Barcode', 'Sku', 'Name'].find(field => text(item[`variant${field}`]))
  return [
    {
      movementKey: `${itemKey}:stock`,
      catalogKey: text(item.catalogKey).toLowerCase(),
      variantKey: variant ? `${variant.toLowerCase()}:${text(item[`variant${variant}`]).toLowerCase()}` : '',
      measure: 'stock',
      delta: -(Math.abs(number(item.stockQuantity)) || sold),
    },
  ]
}

function parts(recipe: unknown): Json[] {
  try {
    return records(JSON.parse(text(recipe) || '[]'))
  } catch {
    // A recipe that cannot be parsed has no parts, so its item takes no stock.
    return []
  }
}
