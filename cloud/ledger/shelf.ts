import { applyAvailableBaseDelta } from '../../common/catalog/stock-overlay'
import { variantFractionStockInfo } from '../../common/pricing/fractions'
import { productPackageInfo } from '../../common/pricing/package'
import { number, records, text } from '../ask'
import type { CatalogRow, Company, Json, Movement, Shelf } from '../state'

/** One product's stock: in pieces, in sizes, and in opened packages. */

function shelfOf(company: Company, catalogKey: string): Shelf {
  const shelf = company.shelves.get(catalogKey) ?? { moves: [], formerCodes: {}, unplaced: {} }
  company.shelves.set(catalogKey, shelf)
  return shelf
}

export function move(company: Company, movement: Movement, deviceId: string): void {
  const row = company.catalog.get(movement.catalogKey)
  if (!row) return
  const shelf = shelfOf(company, row.catalogKey)
  row.product = moved(row.product, movement, shelf)
  row.stockRevision = ++company.catalogRevision
  shelf.moves.push({ ...movement, revision: row.stockRevision, deviceId })
  if (shelf.moves.length > 400) shelf.moves = recent(company, shelf)
}

/** Without what the Host has seen long ago. */
function recent(company: Company, { moves }: Shelf): Shelf['moves'] {
  const host = company.devices.find(({ id }) => id === company.hostDeviceId)
  const known = company.replica?.pulled ?? host?.pulled ?? 0
  return [...moves.slice(0, -100).filter(({ revision }) => revision > known), ...moves.slice(-100)]
}

const millionth = (value: number) => Math.round(value * 1e6) / 1e6
const isOn = (value: unknown) => Number(value ?? 1) !== 0

/** Its stock is what its sizes have. A combo has that of its parts, and one sold by the box and loose a single stock. */
const inSizes = (product: Json): boolean =>
  Number(product.fraction_sale_enabled) !== 1 &&
  Number(product.recipe_enabled) !== 1 &&
  records(product.variants).some(size => isOn(size.active))

const summedUp = (sizes: readonly Json[]) =>
  millionth(sizes.filter(size => isOn(size.active)).reduce((sum, size) => sum + number(size.stock), 0))

function moved(product: Json, movement: Movement, shelf: Shelf): Json {
  if (movement.measure === 'available_base') return applyAvailableBaseDelta(product, movement.delta)
  const info = movement.measure === 'packages' && productPackageInfo(product)
  if (info && !info.directStock) return applyAvailableBaseDelta(product, movement.delta * info.capacityBase)

  const { delta, variantKey } = movement
  const sizes = records(product.variants)
  const size = sizeOf(sizes, movement, shelf) ?? (variantKey ? undefined : sizes.find(one => isOn(one.active)))
  const whole = { ...product, stock: millionth(number(product.stock) + delta) }
  if (!inSizes(product)) return withPortions(whole)
  if (!size) {
    shelf.unplaced[variantKey] = (shelf.unplaced[variantKey] ?? 0) + delta
    return product
  }
  const variants = sizes.map(one => (one === size ? { ...one, stock: millionth(number(one.stock) + delta) } : one))
  return { ...product, variants, stock: summedUp(variants) }
}

/** How many of each portion a product that is also sold loose still makes. */
function withPortions(product: Json): Json {
  if (Number(product.fraction_sale_enabled) !== 1) return product
  const variants = records(product.variants).map(portion => {
    const { enabled, stockMultiplier } = variantFractionStockInfo(product, portion)
    if (!enabled) return portion
    return { ...portion, stock: Math.max(0, Math.floor((number(product.stock) + 5e-7) / stockMultiplier)) }
  })
  return { ...product, variants }
}

const keyOf = (size: Json) => text(size.catalogKey).toLowerCase()

const codesOf = (size: Json): string[] =>
  ['barcode', 'sku', 'name']
    .filter(field => text(size[field]))
    .map(field => `${field}:${text(size[field]).toLowerCase()}`)
    .concat(`id:${keyOf(size)}`)

const sizeOf = (sizes: readonly Json[], { variant, variantKey }: Movement, { formerCodes }: Shelf) =>
  (variant ? sizes.find(size => keyOf(size) === variant) : undefined) ??
  sizes.find(size => codesOf(size).includes(variantKey)) ??
  sizes.find(size => keyOf(size) === formerCodes[variantKey])

type Count = {
  deviceId: string
  /** Up to which revision the sender knew what the others did; none where it has counted the shelf itself. */
  known: number | null
}

/** A product with the stock that its Host sent, and what the others have moved behind the Host's back. */
export function counted(company: Company, catalogKey: string, sent: Json, { deviceId, known }: Count): Json {
  const shelf = company.shelves.get(catalogKey)
  if (!shelf) return sent
  shelf.unplaced = {}
  if (known === null) return sent
  return shelf.moves
    .filter(later => later.deviceId !== deviceId && later.revision > known)
    .reduce((product, later) => moved(product, later, shelf), sent)
}

/**
 * A product as its Host edited it, with the stock that the ledger has. A size that the cloud doesn't know begins with what
 * moved under its codes. The order of the fields stays as sent: the program compares hashes over them.
 */
export function withKeptStock(company: Company, before: CatalogRow, sent: Json): Json {
  const shelf = shelfOf(company, before.catalogKey)
  const sizes = new Map(records(before.product.variants).map(size => [keyOf(size), size]))
  const stockOf = (size: Json) => {
    const known = sizes.get(keyOf(size))
    if (known) return known.stock
    const codes = codesOf(size).filter(code => code in shelf.unplaced)
    const stock = codes.reduce((sum, code) => sum + shelf.unplaced[code]!, 0)
    for (const code of codes) delete shelf.unplaced[code]
    return millionth(stock)
  }
  const variants = records(sent.variants).map(size => ({ ...size, stock: stockOf(size) }))
  const { stock, stock_in_use } = before.product
  const product = { ...sent, stock, stock_in_use, variants }
  return inSizes(product) ? { ...product, stock: summedUp(variants) } : withPortions(product)
}

/** A till that sold a size before it heard of its new codes still means that size. */
export function rememberCodes(company: Company, { catalogKey, product: before }: CatalogRow, product: Json): void {
  const sizes = new Map(records(product.variants).map(size => [keyOf(size), codesOf(size)]))
  for (const size of records(before.variants)) {
    const codes = sizes.get(keyOf(size)) ?? []
    for (const code of codesOf(size))
      if (!codes.includes(code)) shelfOf(company, catalogKey).formerCodes[code] = keyOf(size)
  }
}
