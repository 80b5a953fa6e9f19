/*
 * Turns stored product rows into the rows that screens show. What needs a lookup is gathered first
 * in a `Context`, mostly as maps by product id, and `decorated` then joins it to one row at a
 * time. A product with a recipe gets its stock and cost from its parts, another one from its own
 * stock or its variants. The figures are laid over the stored columns, so `stock` may differ from
 * what the database holds. `shownStocks` applies the same stock rules without the rest, and the
 * two must stay in step.
 */
import { daysFromTo, parseDateOnly } from '../../common/dates'
import { isSet, numberOf, positive } from '../../common/fields'
import { stockPackageLabel, stockPackageSplit } from '../../common/pricing/boxes'
import { promotionActive } from '../../common/pricing/catalog-price'
import { comboMargin } from '../../common/pricing/financials'
import { variantFractionStockInfo } from '../../common/pricing/fractions'
import {
  availableBase,
  packageFactor,
  productPackageInfo,
  recipeStockInUseBase,
  sellsByPackage,
} from '../../common/pricing/package'
import { decimals } from '../../common/pricing/rounding'
import type { PriceScheduleBundle } from '../../common/pricing/schedule'
import type { productBatches } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { state } from '../frame/state'
import { linkedReturnProduct } from '../returns/containers/product'
import { scheduledPricing533 } from '../sale/pricing/price-schedule'
import { kitStocks } from './kits'
import { type ProductRow, productById, type VariantRow, variantsByProduct } from './product-rows'
import { type ProductSurcharge, productSurcharges } from './product-surcharge'
import { activeRecipeComponentIds, recipeSnapshotForProduct } from './recipes'

type Batch = Pick<RowOf<typeof productBatches>, 'product_id' | 'lot_code' | 'expiration_date' | 'available_quantity'>

/** A product as every screen gets it: its stored columns and the figures that screens show and the till prices with. */
export type DecoratedProductRow = ProductRow & Figures

type Figures = {
  [field: string]: unknown
  pos_surcharge_enabled: 0 | 1
  pos_surcharge_percent: number
  price_schedule_context533: PriceScheduleBundle
  /**
   * The stored stock, kept because `stock` itself may become a sum of variants or what a recipe
   * can build.
   */
  persisted_stock: number
  /**
   * The stored cost, except for a recipe that could be read: its unit cost is laid over this too.
   */
  persisted_cost: number
  variants: (VariantRow & { [field: string]: unknown })[]
  /**
   * Counts the active ones, while `variants` holds the inactive ones as well.
   */
  variant_count: number
  has_variants: 0 | 1
  regular_price: number
  effective_price: number
  promotion_active: boolean
  promotion_saving: number
  /** Only of a kit: how many its parts are enough for. Its own stock is nothing. */
  kit_stock?: number
}

type Context = {
  variantsByProduct: Map<number, VariantRow[]>
  nextBatchByProduct: Map<number, Batch>
  recipeComponentIds: Set<number>
  kitStocks: Map<number, number>
  surcharges: Map<number, ProductSurcharge>
  schedule: PriceScheduleBundle
  today: string
  /**
   * Set for a container that is shown inside another product, so that it does not look for a
   * container of its own. Two products linked to each other would otherwise never end.
   */
  skipReturnProduct?: boolean
}

/**
 * Whatever is not given is looked up for this one row. A map that is given must already cover the
 * row's id: a `surcharges` without it would drop the surcharge fields with no error.
 */
export function decorateProductRow(row: ProductRow, given: Partial<Context> = {}): DecoratedProductRow {
  const context = {
    variantsByProduct: given.variantsByProduct ?? variantsByProduct([row.id]),
    nextBatchByProduct: given.nextBatchByProduct ?? nextBatches([row.id]),
    recipeComponentIds: given.recipeComponentIds ?? activeRecipeComponentIds(),
    kitStocks: given.kitStocks ?? kitStocks(state.db, [row.id]),
    surcharges: given.surcharges ?? productSurcharges([row]),
    schedule: given.schedule ?? scheduledPricing533.bundle(),
    today: given.today ?? businessDate(),
    skipReturnProduct: given.skipReturnProduct,
  }
  return decorated(row, context)
}

/** A page of products, with one query for all their variants and one for their lots. */
export function decorateProductRows(rows: readonly (ProductRow | null | undefined)[]): DecoratedProductRow[] {
  // Gaps are left out, so the answer can be shorter than the list and must not be matched to it by
  // position.
  const present = rows.filter(row => row !== null && row !== undefined)
  // With the database closed the rows go back as they are, without the figures that the type
  // promises.
  if (!present.length || !state.databaseOpen) return present as DecoratedProductRow[]
  const ids = present.map(row => row.id)
  const context = {
    variantsByProduct: variantsByProduct(ids),
    nextBatchByProduct: nextBatches(ids),
    recipeComponentIds: activeRecipeComponentIds(),
    kitStocks: kitStocks(state.db, ids),
    surcharges: productSurcharges(present),
    schedule: scheduledPricing533.bundle(),
    today: businessDate(),
  }
  return present.map(row => decorated(row, context))
}

export type ShownStock = Pick<ProductRow, 'id' | 'stock' | 'stock_in_use' | 'updated_at'>

/** The stock of products as `decorateProductRow` shows it, for after a sale, when nothing else of them has changed. */
export function shownStocks(ids: readonly number[]): ShownStock[] {
  // The last two columns serve to choose the stock rule and are not handed back.
  const columns = 'id, stock, stock_in_use, updated_at, fraction_sale_enabled, recipe_enabled'
  const rows = statement<ShownStock & Pick<ProductRow, 'fraction_sale_enabled' | 'recipe_enabled'>>(
    state.db,
    `SELECT ${columns} FROM products WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify([...new Set(ids)]))
  const variants = variantsByProduct(rows.map(row => row.id))
  const components = activeRecipeComponentIds()
  return rows.map(({ id, stock, stock_in_use, updated_at, fraction_sale_enabled, recipe_enabled }) => {
    if (isSet(recipe_enabled)) {
      // The parts are worked out from the whole row, so such a product is read once more.
      const combo = recipeFigures(productById(id)!)
      return { id, stock: combo.stock, stock_in_use, updated_at }
    }
    // Counts on `variantsByProduct` having an entry for each id asked for, even when the product
    // has no variants.
    const active = variants.get(id)!.filter(variant => variant.active === 1)
    // Fraction variants are portions of the one stock; adding them up would count the same goods
    // more than once.
    const shown = active.length && !isSet(fraction_sale_enabled) ? variantStock(active) : stock
    return { id, stock: shown, stock_in_use: components.has(id) ? positive(stock_in_use) : 0, updated_at }
  })
}

/**
 * Rounding hides what binary fractions leave over: 0.1 and 0.2 make 0.3, not 0.30000000000000004.
 */
const variantStock = (active: readonly VariantRow[]) =>
  decimals(
    active.reduce((sum, variant) => sum + numberOf(variant.stock), 0),
    9,
  )

/** The lot that sells next, for each product that has one. */
function nextBatches(ids: readonly number[]): Map<number, Batch> {
  // Lots without a date come first, then the latest date down to the earliest. With no date,
  // 2026-05-01 and 2026-03-01, the March lot is read last and stays; an undated lot wins only
  // where no lot has a date.
  const rows = statement<Batch>(
    state.db,
    `SELECT product_id, lot_code, expiration_date, available_quantity FROM product_batches
     WHERE product_id IN (SELECT value FROM json_each(?)) AND status = 'active' AND available_quantity > 0
     ORDER BY COALESCE(expiration_date, '') = '' DESC, expiration_date DESC, purchase_date DESC, id DESC`,
  ).all(JSON.stringify(ids))
  // The last one read of a product stays, so the list runs backwards.
  return new Map(rows.map(row => [row.product_id, row]))
}

function decorated(row: ProductRow, context: Context): DecoratedProductRow {
  const { today } = context
  const promoted = promotionActive(row, today)
  const regular = numberOf(row.price)
  const effective = promoted ? numberOf(row.promotion_price) : regular
  const variants = shownVariants(row, context.variantsByProduct.get(row.id) ?? [])
  const active = variants.filter(variant => variant.active === 1)
  // A variant without a price of its own sells at the product's: with a regular price of 10,
  // variants at 0 and 12 give a range from 10 to 12.
  const prices = active.map(variant => numberOf(variant.price) || regular)
  // Order matters here, as a later spread replaces an earlier field of the same name; that is how
  // a recipe's cost reaches `persisted_cost`. The price range is left out without active variants,
  // because the minimum of nothing is Infinity.
  const figures: Figures = {
    ...context.surcharges.get(row.id)!,
    price_schedule_context533: context.schedule,
    persisted_stock: numberOf(row.stock),
    persisted_cost: numberOf(row.cost),
    variants,
    variant_count: active.length,
    has_variants: active.length ? 1 : 0,
    ...(active.length ? { variant_price_from: Math.min(...prices), variant_price_to: Math.max(...prices) } : {}),
    regular_price: regular,
    effective_price: effective,
    promotion_active: promoted,
    promotion_saving: decimals(Math.max(0, regular - effective), 2),
    ...(context.kitStocks.has(row.id) ? { kit_stock: context.kitStocks.get(row.id) } : {}),
    ...expiry(row, context.nextBatchByProduct.get(row.id), today),
    ...(isSet(row.recipe_enabled) ? recipeFigures(row) : stockFigures(row, active, context.recipeComponentIds)),
    ...(isSet(row.returnable_enabled) && !context.skipReturnProduct ? { return_product: container(row) } : {}),
  }
  // Not one literal with both: beyond 128 fields that takes a hundred times as long.
  return Object.assign({ ...row }, figures)
}

/** A variant that is a portion of the one stock shows how many portions are left in it. */
function shownVariants(row: ProductRow, variants: VariantRow[]): DecoratedProductRow['variants'] {
  if (!isSet(row.fraction_sale_enabled)) return variants
  return variants.map(variant => {
    const portion = variantFractionStockInfo(row, variant)
    if (!portion.enabled) return variant
    // A stock of 2.5 with a multiplier of 0.5 shows 5 portions. The small addition saves a portion
    // from rounding: 0.3 / 0.1 gives 2.9999999999999996, which would be cut to 2. A negative stock
    // shows 0.
    return {
      ...variant,
      stock: Math.max(0, Math.floor((numberOf(row.stock) + 0.0000005) / portion.stockMultiplier)),
      min_stock: 0,
      shared_fraction_stock: 1,
      shared_stock_multiplier: portion.stockMultiplier,
      shared_stock_quantity: portion.quantity,
      shared_stock_unit: portion.unit,
    }
  })
}

function expiry(row: ProductRow, batch: Batch | undefined, today: string) {
  const batchDate = parseDateOnly(batch?.expiration_date)
  // The lot's date goes before the product's. A lot without one still gives its code and quantity,
  // while the date shown is then the product's.
  const date = batchDate || parseDateOnly(row.expiration_date)
  return {
    next_lot_code: batch?.lot_code ?? '',
    next_batch_expiration_date: batchDate,
    next_batch_quantity: batch?.available_quantity ?? 0,
    next_expiration_date: date,
    expiry_days: date ? daysFromTo(today, date) : null,
  }
}

/**
 * In manual mode the stored count is shown, while the buildable figures still tell what the parts
 * allow: with 20 stored and parts for 6, `stock` is 20 and `recipe_max_buildable` 6.
 */
function recipeFigures(row: ProductRow) {
  const stored = numberOf(row.stock)
  const manual = row.recipe_stock_mode === 'manual'
  // A recipe that cannot be worked out becomes a text in `recipe_error`, so that one bad recipe
  // does not stop a whole page.
  try {
    const recipe = recipeSnapshotForProduct(row)
    const negative = recipe.components.filter(component => component.availableBase < 0)
    return {
      stock: manual ? stored : recipe.maxBuildable,
      cost: recipe.unitCost,
      recipe_cost: recipe.unitCost,
      persisted_cost: recipe.unitCost,
      margin_percent: comboMargin(row, recipe.unitCost),
      recipe_cost_linked: 1,
      recipe_stock_mode: recipe.stockMode,
      recipe_allow_negative: recipe.allowNegative ? 1 : 0,
      recipe_manual_stock: stored,
      ...buildable(recipe.maxBuildable),
      recipe_components: recipe.components,
      recipe_negative_components: negative,
      recipe_negative_component_count: negative.length,
      recipe_has_negative_stock: recipe.hasNegativeStock ? 1 : 0,
      recipe_error: '',
    }
  } catch (error) {
    // No cost is given here, so the stored one remains on the row. Unless the stock is manual it
    // shows 0, since nothing is known to be buildable.
    return {
      stock: manual ? stored : 0,
      recipe_manual_stock: stored,
      ...buildable(0),
      recipe_components: [],
      recipe_negative_components: [],
      recipe_negative_component_count: 0,
      recipe_has_negative_stock: 0,
      recipe_error: messageOf(error),
    }
  }
}

const buildable = (count: number) => ({
  recipe_physical_available: count,
  recipe_physical_stock: count,
  recipe_max_buildable: count,
})

/**
 * Brazilian style: 1234.5 with the unit g reads "1.234,5 g".
 */
const amount = (value: number, unit: string) => `${value.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${unit}`

function stockFigures(row: ProductRow, active: VariantRow[], recipeComponentIds: Set<number>) {
  const info = productPackageInfo(row)
  const opened = recipeComponentIds.has(row.id)
  // An opened amount counts only while the product is part of an active recipe; otherwise it is
  // shown as 0, whatever is stored.
  const inUse = opened ? positive(row.stock_in_use) : 0
  // The base figures start from the product's stored stock, even where `stock` below shows the sum
  // of its variants.
  const held = { stock: row.stock, stock_in_use: inUse }
  const available = availableBase(held, info)
  const inUseBase = recipeStockInUseBase(held, info)
  const ownVariants = active.length > 0 && !isSet(row.fraction_sale_enabled)
  // With a capacity of 1000, 750 available is a balance of 0.75 packages, and -250 is a shortage
  // of 250. The tolerance on the label keeps a rounding remainder from reading as a shortage of 0.
  return {
    stock: ownVariants ? variantStock(active) : row.stock,
    recipe_component_in_use: opened,
    stock_in_use: inUse,
    package_quantity_base: info.capacityBase,
    package_base_unit: info.baseUnit,
    stock_available_base: available,
    stock_balance_packages: available / info.capacityBase,
    stock_shortage_base: Math.max(0, -available),
    stock_shortage_label: available < -0.00000001 ? amount(-available, info.baseUnit) : '',
    stock_in_use_label: inUseBase > 0 ? amount(inUseBase, info.baseUnit) : '',
    ...boxesAndLoose(row),
  }
}

function boxesAndLoose(row: ProductRow) {
  // Such a product has none of these fields at all, rather than zeros.
  if (!sellsByPackage(row)) return {}
  const { packages, loose } = stockPackageSplit(row)
  return {
    fraction_units_per_package: packageFactor(row),
    fraction_package_count: packages,
    fraction_loose_units: loose,
    fraction_stock_label: stockPackageLabel(row),
  }
}

function container(row: ProductRow): DecoratedProductRow | null {
  try {
    const linked = linkedReturnProduct(row)
    // The page's maps are not passed on, since they were made for the page's products and not for
    // their containers. Each returnable product therefore costs lookups of its own.
    return linked && decorateProductRow(linked, { skipReturnProduct: true })
  } catch {
    // A container that cannot be read must not keep its product from being shown.
    return null
  }
}
