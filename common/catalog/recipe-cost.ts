import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../fields'
import { availableBase, type PackageInfo, productPackageInfo } from '../pricing/package'
import { componentIdOf } from '../pricing/recipe'
import { decimals } from '../pricing/rounding'
import { RECIPE_UNITS, unitCode } from '../pricing/units'

/*
 * What a combo costs and how many can be made, while it is being put together. The rules are those of the sale; a
 * purchase cost that is missing is told and never replaced by a price.
 */

export type RecipeBasis = {
  packageCost: number
  costMissing: boolean
  /** Content of one stock package, in the base unit. */
  capacityBase: number
  packageQuantity: number
  packageUnit: string
  baseUnit: string
  /** Every unit in which the component can be used, and how many base units one is. */
  units: Record<string, number>
  availableBase: number
}

/** What the recipe's editor must know of a product that may become a component. */
export function recipeBasis(product: Fields, info: PackageInfo = productPackageInfo(product)): RecipeBasis {
  const cost = positive(product.cost)
  const baseFactor = RECIPE_UNITS[info.baseUnit as keyof typeof RECIPE_UNITS].factor
  return {
    packageCost: cost,
    costMissing: !(cost > 0),
    capacityBase: info.capacityBase,
    packageQuantity: info.quantity,
    packageUnit: info.unit,
    baseUnit: info.baseUnit,
    units: Object.fromEntries(
      Object.entries(RECIPE_UNITS)
        .filter(([, unit]) => unit.dimension === info.dimension)
        .map(([code, unit]) => [code, unit.factor / baseFactor]),
    ),
    availableBase: availableBase(product, info),
  }
}

export type RecipeRow = Fields & { componentProductId: number; quantity: number; unit: string }

/** The rows of a composition as they are being typed: an amount may still be missing. */
const recipeRows = (items: unknown): RecipeRow[] =>
  listOf(items).flatMap(item => {
    const componentProductId = componentIdOf(item)
    const row = { componentProductId, quantity: positive(item.quantity ?? item.qty), unit: unitCode(item.unit) || 'UN' }
    return componentProductId ? [{ ...item, ...row }] : []
  })

export type RecipePreviewComponent = RecipeRow &
  RecipeBasis & {
    name: string
    costPerCombo: number
    /** Of one of the row's own unit. */
    unitCost: number
    available: number
    /** What is left after one combo. */
    projected: number
    buildable: number
  }

export type RecipePreview = {
  unitCost: number
  maxBuildable: number
  components: RecipePreviewComponent[]
  missingCosts: string[]
  errors: string[]
  valid: boolean
  costComplete: boolean
}

type Offered = Fields & { recipeBasis542?: RecipeBasis }

export function previewRecipe(items: unknown, products: readonly Offered[]): RecipePreview {
  const components: RecipePreviewComponent[] = []
  const errors = new Set<string>()
  const missingCosts: string[] = []
  const seen = new Set<number>()
  const offered = new Map(products.map(product => [idOf(product.id), product]))
  for (const row of recipeRows(items)) {
    if (seen.has(row.componentProductId)) {
      errors.add('Este componente já está na composição. Some as quantidades na mesma linha.')
      continue
    }
    seen.add(row.componentProductId)
    const product = offered.get(row.componentProductId)
    const basis = product?.recipeBasis542
    if (!basis) {
      errors.add('Aguardando os dados atuais do componente.')
      continue
    }
    const name = textOf(product.name)
    if (!(row.quantity > 0)) errors.add('Informe uma quantidade maior que zero em todos os componentes.')
    const factor = numberOf(basis.units[row.unit])
    if (!factor) {
      errors.add(`Escolha uma unidade compatível com ${name}.`)
      continue
    }
    const required = row.quantity * factor
    const costOf = (base: number) => (basis.packageCost * base) / basis.capacityBase
    if (basis.costMissing) missingCosts.push(name)
    components.push({
      ...row,
      ...basis,
      name,
      costPerCombo: costOf(required),
      unitCost: costOf(factor),
      available: basis.availableBase / factor,
      projected: (basis.availableBase - required) / factor,
      buildable: required > 0 ? Math.floor((basis.availableBase + 0.00000001) / required) : 0,
    })
  }
  const valid = seen.size > 0 && !errors.size
  return {
    unitCost: decimals(
      components.reduce((sum, { costPerCombo }) => sum + costPerCombo, 0),
      4,
    ),
    maxBuildable: components.length ? Math.min(...components.map(({ buildable }) => buildable)) : 0,
    components,
    missingCosts,
    errors: [...errors],
    valid,
    costComplete: valid && !missingCosts.length,
  }
}
