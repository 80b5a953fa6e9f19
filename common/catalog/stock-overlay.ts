import { type Fields, listOf, numberOf, positive, textOf } from '../fields'
import { isRecord } from '../json'
import { cleanCatalogKey, cleanText } from './identity'

/*
 * The cloud's stock doesn't contain yet what this computer sold and moved since it last reached it. Whoever takes that
 * stock over lays those quantities on top of it again.
 */

/** What one product's stock in the cloud still lacks. */
export type StockOverlay = {
  /** In the product's stock unit; what its variants moved is part of it. */
  stockDelta: number
  /** In grams, millilitres or single pieces of the package in use. */
  availableBaseDelta: number
  /** By "barcode:…", "sku:…", "name:…" or "id:…": a variant's number means nothing on another computer. */
  variantDeltas: Map<string, number>
  movementKeys: string[]
}

const nothing = 0.0000005

const millionth = (value: number): number => Math.round(value * 1e6) / 1e6

function cleanVariantKey(value: unknown): string {
  const key = cleanText(value)
  return !key || /^(barcode|sku|name|id):./s.test(key) ? key : `id:${key}`
}

/** What waits, by product. A movement that is named twice counts once. */
export function aggregatePendingStockMovements(movements: readonly unknown[]): Map<string, StockOverlay> {
  const overlays = new Map<string, StockOverlay>()
  const seen = new Map<string, string>()
  movements.forEach((entry, position) => {
    if (!isRecord(entry)) return
    const catalogKey = cleanCatalogKey(entry.catalogKey || entry.catalog_key)
    const delta = Number(entry.delta)
    if (!catalogKey || !Number.isFinite(delta) || Math.abs(delta) < nothing) return

    const inBaseUnits = entry.measure === 'available_base'
    const measure = inBaseUnits ? 'available_base' : 'stock'
    const variantKey = inBaseUnits ? '' : cleanVariantKey(entry.variantKey ?? entry.variant_key)
    const identity =
      [entry.movementKey, entry.movement_key, entry.itemKey, entry.item_key].map(textOf).find(Boolean) ??
      `anonymous:${position}:${catalogKey}:${variantKey}:${measure}:${delta}`
    const signature = [catalogKey, variantKey, measure, Math.round(delta * 1e6)].join('|')
    const before = seen.get(identity)
    if (before === signature) return
    if (before !== undefined)
      throw new Error(`Movimento pendente reutilizou a chave ${identity} com outro produto ou quantidade.`)
    seen.set(identity, signature)

    const overlay = overlays.get(catalogKey) ?? emptyOverlay()
    overlays.set(catalogKey, overlay)
    overlay.movementKeys.push(identity)
    if (inBaseUnits) overlay.availableBaseDelta += delta
    else overlay.stockDelta += delta
    if (variantKey) overlay.variantDeltas.set(variantKey, (overlay.variantDeltas.get(variantKey) ?? 0) + delta)
  })
  return overlays
}

const emptyOverlay = (): StockOverlay => ({
  stockDelta: 0,
  availableBaseDelta: 0,
  variantDeltas: new Map(),
  movementKeys: [],
})

/** What a package of this product holds, in the unit in which recipes and doses take from it. */
function packageCapacity(product: Fields): number {
  const quantity = Math.max(0.000001, numberOf(product.package_quantity ?? product.packageQuantity) || 1)
  const unit = textOf(product.package_unit || product.packageUnit || product.unit || 'UN').toUpperCase()
  return unit === 'KG' || unit === 'L' ? quantity * 1000 : quantity
}

/** Takes from the package in use, or puts back, and opens or closes packages as that needs. */
export function applyAvailableBaseDelta<Product extends Fields>(product: Product, delta: number): Product {
  const capacity = packageCapacity(product)
  const available = numberOf(product.stock) * capacity - positive(product.stock_in_use) + delta
  let stock = Math.ceil((available - 0.000000001) / capacity)
  let inUse = stock * capacity - available
  if (Math.abs(inUse) < nothing) inUse = 0
  if (inUse >= capacity - nothing) {
    stock--
    inUse = 0
  }
  return { ...product, stock: millionth(stock), stock_in_use: Math.max(0, millionth(inUse)) }
}

export type OverlaidProduct = {
  payload: Fields
  /** Variants that the record doesn't have, or has twice: only the product's total moved for them. */
  unresolvedVariantKeys: string[]
}

/** A product of the cloud with the stock that is really there. */
export const applyPendingStockOverlay = (product: Fields, overlay?: StockOverlay | null): OverlaidProduct =>
  lay(product, overlay, 1)

/** The other way round: the stock without what is still to be told on its own. */
export const subtractPendingStockOverlay = (product: Fields, overlay?: StockOverlay | null): OverlaidProduct =>
  lay(product, overlay, -1)

function lay(product: Fields, overlay: StockOverlay | null | undefined, sign: 1 | -1): OverlaidProduct {
  if (!overlay) return { payload: product, unresolvedVariantKeys: [] }
  const base = overlay.availableBaseDelta * sign
  const moved = base ? applyAvailableBaseDelta(product, base) : product
  const variants: Fields[] = listOf(moved.variants).map(variant => ({ ...variant }))
  const unresolvedVariantKeys: string[] = []
  for (const [key, delta] of overlay.variantDeltas) {
    const [at, another] = variants.flatMap((variant, index) => (keysOf(variant).includes(key) ? [index] : []))
    if (at === undefined || another !== undefined) {
      unresolvedVariantKeys.push(key)
      continue
    }
    const variant = variants[at]!
    variants[at] = { ...variant, stock: millionth(numberOf(variant.stock) + delta * sign) }
  }
  const stock = millionth(numberOf(moved.stock) + overlay.stockDelta * sign)
  return { payload: { ...moved, stock, variants }, unresolvedVariantKeys }
}

const keysOf = (variant: Fields): string[] =>
  Object.entries({
    barcode: variant.barcode,
    sku: variant.sku,
    name: variant.name,
    id: variant.id ?? variant.localId ?? variant.local_id,
  }).flatMap(([kind, value]) => (cleanText(value) ? [`${kind}:${cleanText(value)}`] : []))

/** Whether the cloud's stock is taken over although the product's other data here are newer than the cloud's. */
export function shouldApplyRemoteStockDuringMetadataConflict(product: {
  localDeleted: boolean
  cloudStockForce: number
  currentStockRevision: number
  remoteStockRevision: number
  authoritativeStock: boolean
}): boolean {
  if (product.localDeleted || product.cloudStockForce === 1) return false
  const ahead = product.remoteStockRevision - product.currentStockRevision
  return ahead > 0 || (ahead === 0 && product.authoritativeStock)
}
