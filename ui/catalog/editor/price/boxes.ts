import { isSet, numberOf, positive, textOf } from '../../../../common/fields'
import { stockPackageSplit } from '../../../../common/pricing/boxes'
import { baseUnitOf, packageFactor, salePackageUnit } from '../../../../common/pricing/package'
import { decimals } from '../../../../common/pricing/rounding'
import type { EditedProduct } from '../product'
import { packagePriceFor, unitPriceOf } from './prices'

const packageCodes = ['CX', 'PCT', 'PAC', 'FD', 'KIT', 'SC']

/** Closed packages and loose units, as they were typed or as the stock gives them. */
export function shownStock(product: EditedProduct): { packages: number; loose: number } {
  const split = stockPackageSplit(product)
  return {
    packages: Math.trunc(positive(product._fraction_package_stock ?? split.packages)),
    loose: positive(product._fraction_loose_stock ?? split.loose),
  }
}

/** The stock as long as nobody counts it: what was sold beyond it is owed in packages and loose units, too. */
export function heldStock({ stock, package_quantity }: EditedProduct): { packages: number; loose: number } {
  const { packages, loose } = stockPackageSplit({ stock: Math.abs(numberOf(stock)), package_quantity })
  return numberOf(stock) < 0 ? { packages: 0 - packages, loose: 0 - loose } : { packages, loose }
}

/** The stock in loose units, of closed packages and what stands beside them. */
export const stockInUnits = (product: EditedProduct): number =>
  decimals(
    Math.trunc(numberOf(product._fraction_package_stock)) * packageFactor(product) +
      numberOf(product._fraction_loose_stock),
    6,
  )

/** Starts or ends the sale by the package and loose. The stock stays what it is. */
export function switchBoxes(product: EditedProduct, on: boolean): EditedProduct {
  const factor = Math.max(0.001, packageFactor(product))
  const unitPrice = unitPriceOf(product)
  const own = numberOf(product.sale_package_price)
  // A box of one is no box yet: what was counted by the piece is loose, so that the content typed next multiplies nothing.
  const pieces = factor === 1 && !packageCodes.includes(textOf(product.unit).toUpperCase())
  const { stock } = product
  const { packages, loose } = pieces
    ? { packages: 0, loose: numberOf(stock) }
    : heldStock({ stock, package_quantity: factor })
  return {
    fraction_sale_enabled: on ? 1 : 0,
    package_quantity: factor,
    sale_package_unit: salePackageUnit(product) === baseUnitOf(product) ? 'CX' : salePackageUnit(product),
    _fraction_package_stock: packages,
    _fraction_loose_stock: loose,
    sale_unit_price: unitPrice,
    sale_package_price: own > 0 ? own : decimals(unitPrice * factor, 2),
    ...(on && { unit: baseUnitOf(product), recipe_enabled: 0 }),
  }
}

const counts = ['_fraction_package_stock', '_fraction_loose_stock']

/**
 * One change of the box, its prices or its stock, with all that follows from it. Only who counts changes the stock: it
 * may be below nothing, which boxes cannot show.
 */
export function withBoxChange(product: EditedProduct, change: EditedProduct): EditedProduct {
  const next = { ...product, ...change }
  const factor = packageFactor(next)
  const price = unitPriceOf(next)
  return {
    ...change,
    ...stockAfter(next, change),
    unit: baseUnitOf(next),
    price,
    sale_unit_price: price,
    sale_package_price:
      'sale_package_price' in change ? positive(change.sale_package_price) : packagePriceFor(product, price, factor),
    recipe_enabled: 0,
    recipe_items_json: '[]',
  }
}

/** Whoever counts sees nothing below zero, and means both figures. With another content the packages hold more or less. */
function stockAfter(next: EditedProduct, change: EditedProduct): EditedProduct {
  if (!counts.some(field => field in change)) return 'package_quantity' in change ? { stock: stockInUnits(next) } : {}
  const { packages, loose } = shownStock(next)
  const counted = { _fraction_package_stock: packages, _fraction_loose_stock: loose }
  return { ...counted, stock: stockInUnits({ ...next, ...counted }) }
}

/** The box's cost is the loose unit's, and says what the loose unit earns over it. */
export function withPackageCost(product: EditedProduct, packageCost: number): EditedProduct {
  const cost = positive(packageCost) / packageFactor(product)
  const markUp = cost ? ((unitPriceOf(product) - cost) / cost) * 100 : 0
  return { cost: decimals(cost, 6), margin_percent: decimals(markUp, 2) }
}

export type BoxFigures = {
  factor: number
  unit: string
  name: string
  unitCost: number
  packageCost: number
  looseValue: number
  packagePrice: number
  discount: number
  unitGain: number
  packageProfit: number
  packageMargin: number
}

export function boxFigures(product: EditedProduct): BoxFigures {
  const factor = packageFactor(product)
  const [unitPrice, unitCost] = [unitPriceOf(product), positive(product.cost)]
  const [packageCost, looseValue] = [unitCost * factor, unitPrice * factor]
  const packagePrice = positive(product.sale_package_price) || looseValue
  const packageProfit = packagePrice - packageCost
  return {
    factor,
    unit: baseUnitOf(product),
    name: salePackageUnit(product),
    unitCost,
    packageCost,
    looseValue,
    packagePrice,
    discount: Math.max(0, looseValue - packagePrice),
    unitGain: unitPrice - unitCost,
    packageProfit,
    packageMargin: packagePrice ? (packageProfit / packagePrice) * 100 : 0,
  }
}

/** Weighed, cut and served goods have their own way of being sold; so have clothes and spare parts. */
export const isCountedGoods = (product: EditedProduct): boolean =>
  !['weight', 'meter', 'service'].includes(textOf(product.product_type)) && product.unit !== 'M'

export const isBoxed = (product: EditedProduct): boolean => isSet(product.fraction_sale_enabled)
