import { type Fields, positive } from '../fields'
import { baseUnitOf, packageFactor, salePackageUnit } from './package'
import { decimals } from './rounding'

/** Closed packages and the open rest of a product that is sold both ways. A stock below nothing has neither. */
export function stockPackageSplit(product: Fields): { packages: number; loose: number } {
  const [held, factor] = [positive(product.stock), packageFactor(product)]
  const packages = Math.floor((held + 0.000000001) / factor)
  return { packages, loose: Math.max(0, decimals(held - packages * factor, 6)) }
}

/** "3 CX + 5 UN". */
export function stockPackageLabel(product: Fields): string {
  const { packages, loose } = stockPackageSplit(product)
  const rest = loose.toLocaleString('pt-BR', { maximumFractionDigits: 3 })
  return `${packages} ${salePackageUnit(product)} + ${rest} ${baseUnitOf(product)}`
}
