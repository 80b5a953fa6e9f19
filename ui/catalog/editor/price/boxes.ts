import { discountOfPackages, figuresOfContent, isPacked, isPacket, packageOf } from '../../../../common/catalog/packed'
import { earnedMargin, packagePriceAfter, unitPriceOf } from '../../../../common/catalog/prices'
import { type Fields, isSet, numberOf, positive, textOf } from '../../../../common/fields'
import { isRecord, recordOf } from '../../../../common/json'
import { stockPackageSplit } from '../../../../common/pricing/boxes'
import { baseUnitOf, packageFactor, salePackageUnit } from '../../../../common/pricing/package'
import { decimals } from '../../../../common/pricing/rounding'
import type { EditedProduct } from '../product'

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

/** What a package holds goes on being measured in metres or pairs. Only a package is none of its own contents. */
const contentUnitOf = ({ package_unit, unit }: EditedProduct): unknown =>
  packageOf({ unit: package_unit || unit }) ? 'UN' : package_unit || unit

/** Starts or ends the sale by the package and loose. The stock stays what it is. */
export function switchBoxes(product: EditedProduct, on: boolean): EditedProduct {
  if (!on && isRecord(product._packed)) return product._packed
  const factor = Math.max(0.001, packageFactor(product))
  const unit = baseUnitOf(product)
  const name = salePackageUnit(product) === unit ? 'CX' : salePackageUnit(product)
  if (on && !isBoxed(product) && packageOf(product)) return openPackages(product, factor)
  const unitPrice = unitPriceOf(product)
  const { stock } = product
  // A box of one is no box yet: what was counted by the piece is loose, so that the content typed next multiplies nothing.
  const { packages, loose } =
    factor === 1 ? { packages: 0, loose: numberOf(stock) } : heldStock({ stock, package_quantity: factor })
  return {
    fraction_sale_enabled: on ? 1 : 0,
    package_quantity: factor,
    sale_package_unit: name,
    _fraction_package_stock: packages,
    _fraction_loose_stock: loose,
    sale_unit_price: unitPrice,
    sale_package_price: packagePriceAfter(product, {
      ...product,
      fraction_sale_enabled: 1,
      sale_unit_price: unitPrice,
    }),
    ...(on && { unit, package_unit: contentUnitOf(product), recipe_enabled: 0 }),
  }
}

/**
 * Three boxes stay three boxes. What they hold may be typed next, so their figures are kept for that, and for whoever only
 * had a look.
 */
function openPackages(product: EditedProduct, factor: number): EditedProduct {
  const { margin_percent } = product
  const unit = baseUnitOf(product)
  const boxed = {
    ...{ fraction_sale_enabled: 1, recipe_enabled: 0, unit, package_quantity: factor },
    package_unit: contentUnitOf(product),
    ...{ sale_package_unit: isPacket(product.unit) ? 'CX' : packageOf(product), margin_percent, _packed: product },
  }
  const figures = sharesIn(boxed)
  const opened = { ...boxed, ...figures, price: figures.sale_unit_price }
  return { ...opened, _packed: formerly(product, opened) }
}

/** What a product said where a change says something of its own. */
const formerly = (product: Fields, change: Fields): Fields =>
  Object.fromEntries(Object.keys(change).map(field => [field, product[field]]))

/** What was said of the packages that were counted, said of the loose unit and the package of today. */
function sharesIn(product: EditedProduct) {
  const packed = recordOf(product._packed)
  const factor = packageFactor(product)
  const isOpened = isPacked(packed, baseUnitOf(product), salePackageUnit(product))
  const held = isOpened ? factor : 1
  const discount = positive(packed.quantity_price_value) ? discountOfPackages(packed) : {}
  const stock = decimals(numberOf(packed.stock) * held, 6)
  const { packages, loose } = heldStock({ stock, package_quantity: factor })
  return {
    ...(isOpened ? discount : formerly(packed, discount)),
    ...figuresOfContent(packed, held),
    sale_package_price: decimals((positive(packed.price) * factor) / held, 2),
    ...{ stock, _fraction_package_stock: packages, _fraction_loose_stock: loose },
  }
}

const ofPackage = ['package_quantity', 'package_unit', 'sale_package_unit']

/** With another content, or by another name, what nobody has typed since is another share of the package. */
function sharesAfter(product: EditedProduct, typed: EditedProduct): EditedProduct {
  if (!product._packed || !ofPackage.some(field => field in typed)) return {}
  const before: EditedProduct = sharesIn(product)
  // Who has counted meant both figures.
  const isTyped = (field: string) => {
    const figure = counts.includes(field) ? 'stock' : field
    const shared = before[figure]
    return (typeof shared === 'number' ? numberOf(product[figure]) : product[figure]) !== shared
  }
  return Object.fromEntries(Object.entries(sharesIn({ ...product, ...typed })).filter(([field]) => !isTyped(field)))
}

const counts = ['_fraction_package_stock', '_fraction_loose_stock']

/**
 * One change of the box, its prices or its stock, with all that follows from it. Only who counts changes the stock: it
 * may be below nothing, which boxes cannot show.
 */
export function withBoxChange(product: EditedProduct, typed: EditedProduct): EditedProduct {
  const shares = sharesAfter(product, typed)
  const change = { ...shares, ...typed }
  const next = { ...product, ...change }
  const price = unitPriceOf(next)
  return {
    ...change,
    ...(!('stock' in shares) && stockAfter(next, change)),
    unit: baseUnitOf(next),
    package_unit: contentUnitOf(next),
    price,
    sale_unit_price: price,
    sale_package_price:
      'sale_package_price' in change ? positive(change.sale_package_price) : packagePriceAfter(product, next),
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
  const cost = decimals(positive(packageCost) / packageFactor(product), 6)
  return { cost, margin_percent: earnedMargin({ ...product, price: unitPriceOf(product), cost }) }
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
