import { type Fields, isSet, numberOf } from '../fields'
import { packageFactor } from './package'
import { decimals } from './rounding'
import { isMeasureUnit, type MeasureUnit, normalizeRecipeUnit, RECIPE_UNITS, type RecipeUnit, unitCode } from './units'

/*
 * One stock, seen in other measures: so many bottles of so much, so many doses. Weight and volume are never converted
 * into each other.
 */

/** What one package holds. */
export type Content = { quantity: number; unit: string }

/** Bought and counted one by one, with nothing said of what is inside. */
const isPlain = (product: Fields): boolean =>
  ['', 'UN'].includes(unitCode(product.package_unit)) && packageFactor(product) === 1

const ownUnit = (product: Fields): string => unitCode(product.unit) || 'UN'

const contentUnitOf = (product: Fields): string =>
  isPlain(product) ? ownUnit(product) : unitCode(product.package_unit) || 'UN'

const areCounted = (...units: string[]): boolean => units.every(unit => unit === 'UN' || unit === 'PC')

const isWholePackage = (product: Fields): boolean =>
  isPlain(product) && ['UN', 'PC', 'CX', 'PAC'].includes(ownUnit(product))

/** The stock in a unit's own base, and what of it is opened already. */
function physicalBase(product: Fields, unit: RecipeUnit): number {
  const { factor } = RECIPE_UNITS[unit]
  const counted = areCounted(ownUnit(product), unit)
  const fractional = isSet(product.fraction_sale_enabled)
  const content = fractional || counted ? 1 : packageFactor(product)
  const opened = fractional ? factor : counted ? 1 / packageFactor(product) : 1
  return numberOf(product.stock) * content * factor - numberOf(product.stock_in_use) * opened
}

/** How many packages of a content the stock is; null where the two cannot be compared. */
export function stockInContentPackages(product: Fields, { quantity, unit }: Content): number | null {
  const own = contentUnitOf(product)
  if (!(quantity > 0) || !isMeasureUnit(unit)) return null
  if (!isMeasureUnit(own) || RECIPE_UNITS[own].dimension !== RECIPE_UNITS[unit].dimension)
    return isWholePackage(product) ? numberOf(product.stock) : null
  return decimals(physicalBase(product, own) / (quantity * RECIPE_UNITS[unit].factor), 6)
}

/** What one package of a content costs. */
export function costPerContentPackage(product: Fields, { quantity, unit }: Content): number | null {
  const own = contentUnitOf(product)
  if (!(quantity > 0) || !isMeasureUnit(unit) || !isMeasureUnit(own)) return null
  const cost = numberOf(product.cost)
  // Pieces that are put together into packages keep the cost of a piece each.
  if (isPlain(product) && areCounted(own, unit)) return cost * quantity
  if (isWholePackage(product)) return cost
  if (RECIPE_UNITS[own].dimension !== RECIPE_UNITS[unit].dimension) return null
  const direct = isSet(product.fraction_sale_enabled) || areCounted(ownUnit(product), own)
  const content = (direct ? 1 : packageFactor(product)) * RECIPE_UNITS[own].factor
  return (cost * quantity * RECIPE_UNITS[unit].factor) / content
}

export type Doses = {
  /** Of one dose. */
  cost: number
  perPackage: number
  /** What is left in a package after its whole doses, in the dose's unit. */
  remainder: number
  stockPortions: number
  totalBase: number
}

/** Doses that packages of a content give. */
export function doseBreakdown(
  { quantity, unit, cost, stock }: Content & { cost: number; stock: number },
  dose = 50,
  doseUnit: MeasureUnit = 'ML',
): Doses | null {
  if (!isMeasureUnit(unit) || RECIPE_UNITS[unit].dimension !== RECIPE_UNITS[doseUnit].dimension) return null
  if (!(quantity > 0) || !(dose > 0)) return null
  const inPackage = quantity * RECIPE_UNITS[unit].factor
  const inDose = dose * RECIPE_UNITS[doseUnit].factor
  return {
    cost: (cost * inDose) / inPackage,
    perPackage: Math.floor((inPackage + 0.00000001) / inDose),
    remainder: (inPackage % inDose) / RECIPE_UNITS[doseUnit].factor,
    stockPortions: Math.floor((stock * inPackage + 0.00000001) / inDose),
    totalBase: stock * inPackage,
  }
}

/** The product counted in packages of a content. */
export function applyPackageContent<Product extends Fields>(
  product: Product,
  {
    quantity,
    unit,
    stock,
    cost = costPerContentPackage(product, { quantity, unit }),
  }: Content & {
    stock: number
    cost?: number | null
  },
): Product {
  const sound = quantity > 0 && isMeasureUnit(unit) && Number.isFinite(stock) && cost !== null
  if (!sound || !Number.isFinite(cost) || cost < 0)
    throw new Error('Informe conteúdo, custo por embalagem e saldo válidos.')
  return {
    ...product,
    cost,
    product_type: 'product',
    unit: areCounted(unit) && quantity !== 1 ? 'CX' : 'UN',
    package_quantity: quantity,
    package_unit: unit,
    stock,
    stock_in_use: 0,
    fraction_sale_enabled: 0,
    recipe_enabled: 0,
    scale_code: '',
    scale_label_value_type: 'auto',
    scale_label_profile: '',
  }
}

/** In which unit others take from a product's stock. */
export function recipeUnitOf(product: Fields): RecipeUnit {
  const packed = !['', 'UN'].includes(unitCode(product.package_unit)) || packageFactor(product) !== 1
  return normalizeRecipeUnit(packed ? product.package_unit : product.unit)
}

/** The physical stock in a unit of its own dimension. */
export function stockInUnit(product: Fields, unit: string = recipeUnitOf(product)): number | null {
  const own = recipeUnitOf(product)
  if (!Object.hasOwn(RECIPE_UNITS, unit)) return null
  const asked = RECIPE_UNITS[unit as RecipeUnit]
  return asked.dimension === RECIPE_UNITS[own].dimension ? physicalBase(product, own) / asked.factor : null
}
