import { type Fields, isSet, numberOf, positive } from '../fields'
import { decimals } from './rounding'
import { type Dimension, isSaleUnit, normalizeRecipeUnit, RECIPE_UNITS, type SaleUnit, unitCode } from './units'

export type PackageInfo = {
  unit: string
  /** Content of one package, in `unit`. */
  quantity: number
  dimension: Dimension
  baseUnit: string
  /** Content of one unit of stock, in the base unit. */
  capacityBase: number
  /** The stock moves by the amount taken itself; otherwise whole packages are opened. */
  directStock: boolean
  inUseCapacityBase: number
}

/** What one closed package holds, in the unit that it is sold loose in. */
export const packageFactor = (product: Fields): number => Math.max(0.000001, numberOf(product.package_quantity) || 1)

/** In which unit a product's stock is counted, and what one of it holds. */
export function productPackageInfo(product: Fields): PackageInfo {
  const quantity = packageFactor(product)
  const unit = normalizeRecipeUnit(product.package_unit || product.unit)
  const { dimension, base, factor } = RECIPE_UNITS[unit]
  const boxAndLoose = isSet(product.fraction_sale_enabled)
  if (boxAndLoose)
    return { unit, quantity, dimension, baseUnit: unit, capacityBase: 1, directStock: true, inUseCapacityBase: 1 }

  const counted = [unitCode(product.unit || 'UN'), unit].every(code => code === 'UN' || code === 'PC')
  if (counted) {
    const direct = { capacityBase: 1, directStock: true, inUseCapacityBase: quantity }
    return { unit: 'UN', quantity, dimension: 'unit', baseUnit: 'UN', ...direct }
  }
  const capacityBase = quantity * factor
  return {
    unit,
    quantity,
    dimension,
    baseUnit: base,
    capacityBase,
    directStock: false,
    inUseCapacityBase: capacityBase,
  }
}

/** What is already used from opened packages, in the base unit. */
export function recipeStockInUseBase(product: Fields, info: PackageInfo = productPackageInfo(product)): number {
  const inUse = positive(product.stock_in_use)
  return info.directStock ? inUse / Math.max(0.000001, info.inUseCapacityBase) : inUse
}

/**
 * What is used of the one package that is open. It is stock that is gone, on an empty shelf and without any combo that takes
 * from it, too: whoever forgets it fills the package up again, and the shop never runs out.
 */
export const usedOfPackage = (product: Fields): number =>
  decimals(positive(product.stock_in_use) % Math.max(0.000001, productPackageInfo(product).inUseCapacityBase), 6)

/** An amount of a recipe in the component's base unit; null when it is measured in another dimension. */
export function amountInBase(amount: number, unit: unknown, info: PackageInfo): number | null {
  const asked = RECIPE_UNITS[normalizeRecipeUnit(unit)]
  if (asked.dimension !== info.dimension) return null
  return (amount * asked.factor) / RECIPE_UNITS[normalizeRecipeUnit(info.baseUnit)].factor
}

export const availableBase = (product: Fields, info: PackageInfo = productPackageInfo(product)): number =>
  decimals(numberOf(product.stock) * info.capacityBase - recipeStockInUseBase(product, info), 9)

export type ComponentBalance = {
  packageInfo: PackageInfo
  stockBefore: number
  stockAfter: number
  stockInUseBefore: number
  stockInUseAfter: number
  /** Units of stock that were taken. */
  stockQuantity: number
}

/** A component's stock after an amount (in its base unit) was taken from it. */
export function consumeRecipeComponentBalance(product: Fields, amount = 0): ComponentBalance {
  const packageInfo = productPackageInfo(product)
  const stockBefore = numberOf(product.stock)
  const stockInUseBefore = positive(product.stock_in_use)
  const used = recipeStockInUseBase(product, packageInfo) + positive(amount)
  const taken = packageInfo.directStock
    ? used / packageInfo.capacityBase
    : wholePackages(used, packageInfo.capacityBase)
  const stockAfter = decimals(stockBefore - taken, 9)
  return {
    packageInfo,
    stockBefore,
    stockAfter,
    stockInUseBefore,
    stockInUseAfter: packageInfo.directStock ? 0 : remainder(used, taken, packageInfo.capacityBase),
    stockQuantity: decimals(stockBefore - stockAfter, 9),
  }
}

/** Gives an amount back. The capacity is the one noted when it was taken: the package may hold something else by now. */
export function restoreRecipeComponentBalance(product: Fields, amount: number, capacity: number) {
  const packageInfo = productPackageInfo(product)
  const content = Math.max(0.000001, numberOf(capacity))
  const stockBefore = numberOf(product.stock)
  const stockInUse = positive(product.stock_in_use)
  if (packageInfo.directStock)
    return { stockBefore, stockAfter: decimals(stockBefore + amount / content, 9), stockInUseAfter: stockInUse }
  // Below 0 closes opened packages again; a full package or more is taken from the stock.
  const used = stockInUse - amount
  const packages = wholePackages(used, content)
  return {
    stockBefore,
    stockAfter: decimals(stockBefore - packages, 9),
    stockInUseAfter: remainder(used, packages, content),
  }
}

const wholePackages = (used: number, capacity: number) => Math.floor((used + 0.00000001) / capacity)

const remainder = (used: number, packages: number, capacity: number) =>
  Math.max(0, decimals(used - packages * capacity, 9))

/** The unit in which a product's loose amounts are sold; units that cannot be divided count as pieces. */
export function baseUnitOf(product: Fields): SaleUnit {
  const code = unitCode(product.package_unit || product.unit || 'UN')
  return isSaleUnit(code) ? code : 'UN'
}

export const salePackageUnit = (product: Fields): string =>
  String(product.sale_package_unit || 'CX')
    .trim()
    .toUpperCase()

/** Sold as a closed package and loose from the same stock. */
export const sellsByPackage = (product: Fields): boolean =>
  isSet(product.fraction_sale_enabled) &&
  packageFactor(product) > 0.0000005 &&
  salePackageUnit(product) !== baseUnitOf(product)
