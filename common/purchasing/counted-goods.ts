import { productCodeKey } from '../catalog/keys'
import { normalizeUnit } from '../catalog/units'
import { type Fields, isSet, listOf, numberOf, positive } from '../fields'
import { packageFactor, salePackageUnit, sellsByPackage } from '../pricing/package'
import { cents, roundTo } from '../pricing/rounding'
import { RECIPE_UNITS } from '../pricing/units'
import { detectIncomingPackageUnit, isPackageUnit, packageUnitOf } from './package-units'

/*
 * Boxes and bottles. A supplier counts in boxes, a shop may count in bottles: what a line brings into the stock and what
 * one of it costs is worked out here, for the review on the screen and for the entry alike.
 */

/** A line's goods as the invoice counts them. Their total is the goods less their discount, and never changes. */
export type InvoicedGoods = { sourceQuantity: number; sourceUnitCost: number; productCostLineTotal: number }

type CountedGoods = { quantity: number; unitCost: number }

/** The same goods in another unit, of which one of the invoice's units is `factor`. */
export function countedIn(goods: InvoicedGoods, factor: number): CountedGoods {
  const quantity = roundTo(goods.sourceQuantity * factor, 6)
  return { quantity, unitCost: roundTo(quantity ? goods.productCostLineTotal / quantity : 0, 6) }
}

/** How many grams a kilo is; null for units that measure different things. */
export function measureFactor(from: unknown, to: unknown): number | null {
  const [source, target] = [measureOf(from), measureOf(to)]
  return source && target && source.dimension === target.dimension ? source.factor / target.factor : null
}

function measureOf(unit: unknown) {
  const code = normalizeUnit(unit)
  const measure = Object.hasOwn(RECIPE_UNITS, code) ? RECIPE_UNITS[code as keyof typeof RECIPE_UNITS] : null
  return measure && measure.dimension !== 'unit' ? measure : null
}

/** Whether the shop sells closed boxes and loose units of it. Its stock is then counted loose. */
export const soldBothWays = (product: Fields | null): boolean => product !== null && sellsByPackage(product)

/** How the invoice names a line's goods: its own unit ("CX12") and the barcode. */
type NamedGoods = { unit: unknown; ean: unknown }

/**
 * Whether somebody has to say what becomes of the packages of this line: its product is sold closed and loose, so two
 * boxes could be taken for two bottles.
 */
export function packageDecisionNeeded({ unit, ean }: NamedGoods, product: Fields | null): boolean {
  if (!product || !soldBothWays(product)) return false
  if (isPackageUnit(unit) || normalizeUnit(unit) === normalizeUnit(salePackageUnit(product))) return true
  const code = productCodeKey(ean, 'sku')
  const closed = [product.sale_package_barcode, ...listOf(product.fraction_options_json).map(option => option.barcode)]
  return code !== '' && closed.some(barcode => productCodeKey(barcode, 'sku') === code)
}

/**
 * Whether a package comes for a product that is counted and priced by what is in it: the package alone costs more than the
 * shop asks for one. Entered as it is, boxes would be sold for the price of a bottle.
 */
export const costsMoreThanOne = (unit: unknown, unitCost: number, product: Fields | null): boolean =>
  product !== null && isPackageUnit(unit) && !isPackageUnit(product.unit) && unitCost > positive(product.price)

/**
 * What one package of a line holds: as it was typed, as its unit says, or as the product's own boxes do. 1 is what an
 * untouched field says, so a product that has boxes knows better.
 */
export function unitsPerPackage(named: NamedGoods, typed: unknown, product: Fields | null): number {
  const boxes = product && packageDecisionNeeded(named, product) ? packageFactor(product) : 0
  const factor = numberOf(typed) > 0 && !(boxes && numberOf(typed) === 1) ? numberOf(typed) : 0
  const content = factor || detectIncomingPackageUnit(named.unit)?.unitsPerPackage || boxes || 1
  return Math.min(1_000_000, Math.max(0.000001, roundTo(content, 6)))
}

/**
 * Whether a decided line of packages is counted loose: opened ones are, and closed ones too where the product is sold
 * both ways.
 */
export const entersLoose = (decision: 'convert' | 'keep', product: Fields | null): boolean =>
  decision === 'convert' || soldBothWays(product)

/** What a decided line of packages brings into the stock. */
export const packagedGoods = (
  goods: InvoicedGoods,
  decision: 'convert' | 'keep',
  factor: number,
  product: Fields | null,
): CountedGoods =>
  entersLoose(decision, product)
    ? countedIn(goods, factor)
    : { quantity: goods.sourceQuantity, unitCost: goods.sourceUnitCost }

/** The unit in which opened packages are counted: the product's own, unless that is a package itself. */
export const looseUnit = (productUnit: unknown): string =>
  isPackageUnit(productUnit) ? 'UN' : normalizeUnit(productUnit)

/** The units of a line that is opened: the closed package's, as written on the invoice and as chosen, and the loose one. */
type OpenedUnits = { sourceUnit: string; salePackageUnit: string; unit: string }

/**
 * Whether the product has been counted in the package that is opened now. Its three boxes are then eighteen bottles, its
 * minimum too, and its price was the box's. Asked with the product as it was before the line.
 */
export function countedInPackages(product: Fields, { sourceUnit, salePackageUnit, unit }: OpenedUnits): boolean {
  const counted = normalizeUnit(product.unit)
  const closed = [salePackageUnit, sourceUnit, packageUnitOf(sourceUnit)].map(code => normalizeUnit(code, ''))
  return !isSet(product.fraction_sale_enabled) && counted !== normalizeUnit(unit) && closed.includes(counted)
}

/** Cents, but for a gram or a centimetre: it is priced by the kilo and the metre in the end. */
export const priceIn = (unit: string, price: number): number =>
  roundTo(price, ['G', 'ML', 'CM', 'MM'].includes(unit) ? 6 : 2)

export type OpenedPrices = { unitPrice: number; packagePrice: number }

/** The prices of a product that is opened: those that were typed (0 for none), else what it has been sold for. */
export function openedPrices(
  product: Fields,
  line: OpenedUnits & { factor: number; unitCost: number; preservePackagePrice?: boolean },
  typed: OpenedPrices,
): OpenedPrices {
  const price = positive(product.price)
  const boxes = isSet(product.fraction_sale_enabled)
  const counted = countedInPackages(product, line)
  const known = counted ? cents(price / line.factor) : (boxes && positive(product.sale_unit_price)) || price
  const unitPrice = positive(typed.unitPrice) || known || priceIn(line.unit, positive(line.unitCost))
  // What a box of six has cost says nothing about one of twelve.
  const sameBox = Math.abs(packageFactor(product) - line.factor) < 0.0000005
  const own = counted ? price : sameBox ? positive(product.sale_package_price) : 0
  const packagePrice = boxes && line.preservePackagePrice ? own : positive(typed.packagePrice) || own
  return { unitPrice, packagePrice: packagePrice || cents(unitPrice * line.factor) }
}
