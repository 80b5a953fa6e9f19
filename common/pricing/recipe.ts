/*
 * Turns the stored component list of a combo into its cost, its stock needs and the number of
 * combos that can be made. `recipeSnapshot` first normalizes the list, then looks up each
 * component through the caller's `productOf` and converts its quantity to the base unit of that
 * product's package, so that need, stock and cost can be compared. Broken recipes throw at once; a
 * shortage throws only when the caller asks for stock validation and negative stock is not
 * allowed. Nothing here writes stock.
 */
import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../fields'
import { isServiceType } from './catalog-price'
import { amountInBase, availableBase, productPackageInfo } from './package'
import { decimals } from './rounding'
import { normalizeRecipeUnit, RECIPE_UNITS, type RecipeUnit } from './units'

export type RecipeItem = {
  componentProductId: number
  componentCatalogKey: string
  componentName: string
  quantity: number
  unit: RecipeUnit
  notes: string
}

/** Which product a part of a combo is, under every name that versions and computers have given it. */
export const componentIdOf = (item: Fields): number =>
  idOf(item.componentProductId ?? item.component_product_id ?? item.productId ?? item.product_id ?? item.id)

/** The components of a combo. One that came from another register and has no product here yet stops everything. */
export function normalizeRecipeItems(items: unknown): RecipeItem[] {
  return listOf(items).flatMap(item => {
    const componentProductId = componentIdOf(item)
    const componentCatalogKey = textOf(item.componentCatalogKey ?? item.component_catalog_key)
    const quantity = positive(item.quantity ?? item.qty)
    // Must come before the filter below. Otherwise the unresolved component would be dropped
    // silently, and the combo would look cheaper and take too little from stock.
    if (!componentProductId && componentCatalogKey)
      throw Object.assign(new Error('Um componente do combo ainda não foi sincronizado. Atualize o catálogo.'), {
        code: 'RECIPE_COMPONENT_IDENTITY_UNRESOLVED',
      })
    // Entries without a product or a positive quantity are left out, so a list made only of such
    // entries ends up empty and is refused by `recipeSnapshot`.
    if (!componentProductId || !quantity) return []
    return {
      componentProductId,
      componentCatalogKey,
      componentName: textOf(item.componentName ?? item.component_name ?? item.name),
      quantity,
      unit: normalizeRecipeUnit(item.unit),
      notes: textOf(item.notes).slice(0, 200),
    }
  })
}

export type RecipeComponent = {
  componentProductId: number
  productName: string
  name: string
  /** In one combo, in `unit`. */
  quantity: number
  unit: string
  /** For all combos asked for, in the component's base unit. */
  requiredBase: number
  baseUnit: string
  packageQuantityBase: number
  /**
   * What one whole package of `packageQuantityBase` costs.
   */
  packageCost: number
  /** In one combo. */
  cost: number
  availableBase: number
}

export type RecipeSnapshot = {
  /** Of one combo, 4 decimals. */
  unitCost: number
  /** Whole combos that the components make; below 0 when a component is. */
  maxBuildable: number
  /**
   * With `manual` the combo also has a stock of its own, checked next to that of its components.
   */
  stockMode: 'auto' | 'manual'
  allowNegative: boolean
  components: RecipeComponent[]
  /**
   * Filled even when negative stock is allowed or no validation was asked for.
   */
  shortageComponents: RecipeComponent[]
  hasNegativeStock: boolean
}

export type RecipeOptions = { validateStock?: boolean; allowNegative?: boolean }

/** What a number of combos needs, costs and finds in stock. `productOf` gives a component's row. */
export function recipeSnapshot(
  combo: Fields,
  quantity: number,
  productOf: (id: number) => Fields | null | undefined,
  { validateStock = false, allowNegative = isSet(combo.recipe_allow_negative ?? 1) }: RecipeOptions = {},
): RecipeSnapshot {
  const name = textOf(combo.name)
  // A quantity of 0 counts as 1 and a negative one becomes 0.000001. The result has to stay above
  // zero because `buildable` divides by it.
  const combos = Math.max(0.000001, numberOf(quantity) || 1)
  const items = normalizeRecipeItems(combo.recipe_items_json)
  if (!items.length) throw new Error(`O combo ${name} não possui componentes cadastrados.`)
  if (items.some(item => item.componentProductId === idOf(combo.id)))
    throw new Error('Um combo não pode usar ele mesmo como componente.')

  // A product may appear once only: each component is compared with the full stock by itself, so
  // two entries of 250 ML would both pass with 300 ML available.
  const seen = new Set<number>()
  const components = items.map((item): RecipeComponent => {
    const product = productOf(item.componentProductId)
    const called = textOf(product?.name) || item.componentName || `#${item.componentProductId}`
    if (seen.has(item.componentProductId)) throw new Error(`O componente ${called} está repetido no combo ${name}.`)
    seen.add(item.componentProductId)
    if (!product || textOf(product.deleted_at))
      throw new Error(`O componente ${called} do combo ${name} não existe mais.`)
    if (!isSet(product.active ?? 1)) throw new Error(`O componente ${called} do combo ${name} está inativo.`)
    // Combos inside combos are refused, so the calculation stays one level deep and cannot run in
    // circles.
    if (isSet(product.recipe_enabled))
      throw new Error(`O componente ${called} também é um combo. Use produtos simples.`)
    if (isServiceType(product.product_type))
      throw new Error(`O componente ${called} é um serviço e não possui estoque.`)

    const info = productPackageInfo(product)
    // Null when the unit does not fit what the product is stocked in, such as KG for a component
    // kept in ML.
    const perCombo = amountInBase(item.quantity, item.unit, info)
    if (perCombo === null)
      throw new Error(`A unidade ${item.unit} não serve para o componente ${called}, controlado em ${info.baseUnit}.`)
    const packageCost = positive(product.cost)
    return {
      componentProductId: item.componentProductId,
      productName: called,
      name: called,
      quantity: item.quantity,
      unit: item.unit,
      requiredBase: decimals(perCombo * combos, 9),
      baseUnit: info.baseUnit,
      packageQuantityBase: info.capacityBase,
      packageCost,
      cost: (packageCost * perCombo) / info.capacityBase,
      availableBase: availableBase(product, info),
    }
  })

  const stockMode = combo.recipe_stock_mode === 'manual' ? 'manual' : 'auto'
  // The small tolerance keeps rounding residue from being reported as a shortage.
  const short = components.filter(component => component.availableBase + 0.000001 < component.requiredBase)
  if (validateStock && !allowNegative) {
    // Only the first short component is named, in recipe order; the combo's own stock is looked at
    // after all components suffice.
    if (short[0]) throw new Error(shortage(short[0]))
    const own = numberOf(combo.stock)
    if (stockMode === 'manual' && own + 0.000001 < combos)
      throw new Error(`Estoque insuficiente de ${name}: precisa de ${amount(combos)} UN, disponível ${amount(own)} UN.`)
  }
  return {
    unitCost: decimals(
      components.reduce((sum, component) => sum + component.cost, 0),
      4,
    ),
    maxBuildable: Math.min(...components.map(buildable(combos))),
    stockMode,
    allowNegative,
    components,
    shortageComponents: short,
    hasNegativeStock: components.some(component => component.availableBase < -0.00000001),
  }
}

/**
 * `requiredBase` covers all the combos asked for, so dividing by `combos` gives the need of one:
 * 500 / 2 = 250, and 3000 / 250 makes 12. The added hair keeps an exact fit from being floored to
 * one less. Negative stock rounds away from zero, so -100 / 250 gives -1, and the final `+ 0`
 * turns a -0 into 0.
 */
const buildable = (combos: number) => (component: RecipeComponent) =>
  Math.floor((component.availableBase + 0.00000001) / (component.requiredBase / combos)) + 0

const amount = (value: number) => value.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

function shortage({ name, unit, baseUnit, requiredBase, availableBase: available }: RecipeComponent): string {
  // Converts back to the unit in which the recipe was written: 3000 ML for a component given in L
  // is 3000 * 1 / 1000 = 3.
  const inUnit = (base: number) =>
    amount((base * RECIPE_UNITS[normalizeRecipeUnit(baseUnit)].factor) / RECIPE_UNITS[normalizeRecipeUnit(unit)].factor)
  return `Estoque insuficiente de ${name}: precisa de ${inUnit(requiredBase)} ${unit}, disponível ${inUnit(available)} ${unit}.`
}
