import { type Fields, numberOf, positive, textOf } from '../fields'
import { cents, roundTo } from '../pricing/rounding'
import { countedInPackages } from '../purchasing/counted-goods'
import { isPackageUnit } from '../purchasing/package-units'

/** The package in which goods are counted: "CX" for three boxes; nothing for pieces, kilos and litres. */
export function packageOf(product: Fields): string {
  const unit = textOf(product.unit).toUpperCase()
  return unit === 'PAC' || isPackageUnit(unit) ? unit : ''
}

/** Bought as one, and many of them in a box: biscuits, kits, blades, eggs by the dozen. */
const packets = ['PCT', 'PAC', 'KIT', 'BL', 'DZ']
export const isPacket = (unit: unknown): boolean => packets.includes(textOf(unit).toUpperCase())

/**
 * Whether a product that is now to be sold by its content, too, was counted and priced by the whole package. A packet is
 * that package where it holds a measure, or where the package is called so; else it is one of those that the box holds.
 */
export const isPacked = (product: Fields, unit: string, packageName: unknown): boolean =>
  countedInPackages(product, { sourceUnit: packageOf(product), salePackageUnit: '', unit }) &&
  (!isPacket(product.unit) || unit !== 'UN' || isPacket(packageName))

/** What was said of the package, said of its content. The package itself goes on costing what it did. */
export const figuresOfContent = ({ price, cost, min_stock, max_stock }: Fields, factor: number) => ({
  // A drop is not free because a bottle is cheap.
  sale_unit_price: cents(positive(price) / factor) || (positive(price) && 0.01),
  sale_package_price: positive(price),
  cost: roundTo(positive(cost) / factor, 6),
  min_stock: roundTo(positive(min_stock) * factor, 6),
  max_stock: roundTo(positive(max_stock) * factor, 6),
})

/** What several packages cost less is their price, not that of what is in them. */
export function discountOfPackages(product: Fields) {
  const [min, mode] = [numberOf(product.quantity_price_min), textOf(product.quantity_price_mode)]
  const value = positive(product.quantity_price_value)
  return {
    ...{ quantity_price_enabled: 0, quantity_price_min: min, quantity_price_mode: mode, quantity_price_value: 0 },
    package_quantity_price_enabled: value > 0 ? 1 : 0,
    package_quantity_price_min: min,
    package_quantity_price_mode: mode,
    package_quantity_price_value: value,
  }
}
