import { barcodeKey } from '../catalog/keys'
import { type Fields, isSet, listOf, positive, textOf } from '../fields'
import { recordOf, storedRecord } from '../json'
import { baseUnitOf, packageFactor, salePackageUnit, sellsByPackage } from './package'
import { cents, decimals } from './rounding'
import { isSaleUnit, saleUnitTable, unitCode } from './units'

/** The attributes of a product or variant: size, colour, credit price, content of a fraction. */
export function parseProductAttributes(record: Fields | null | undefined): Fields {
  const stored = record?.attributes_json
  return typeof stored === 'string' ? storedRecord(stored) : recordOf(record?.attributes ?? stored)
}

/** "Copo 300 ml" holds 300 ML. */
function parseQuantityUnitText(text: unknown): { quantity: number; unit: string } {
  const found = /(\d+(?:[.,]\d+)?)\s*(ml|kg|un|l|g)\b/i.exec(textOf(text))
  return found ? { quantity: positive(found[1]), unit: found[2]!.toUpperCase() } : { quantity: 0, unit: '' }
}

/** How many units of the product's stock a content is; 0 for a unit of another dimension. */
function stockMultiplierOf(quantity: number, unit: string, product: Fields): number {
  const own = saleUnitTable[baseUnitOf(product)]
  if (!isSaleUnit(unit) || saleUnitTable[unit].dimension !== own.dimension) return 0
  return decimals((quantity * saleUnitTable[unit].smallestFactor) / own.smallestFactor, 6)
}

/** What a variant takes from its product's one stock, by its attributes or, without them, by its name. */
export function variantFractionStockInfo(product: Fields, variant: Fields | null | undefined) {
  const attributes = parseProductAttributes(variant)
  const productUnit = baseUnitOf(product)
  const stated = positive(
    attributes.fraction_quantity ??
      attributes.fractionQuantity ??
      attributes.shared_stock_quantity ??
      attributes.sharedStockQuantity,
  )
  const statedUnit =
    attributes.fraction_unit ??
    attributes.fractionUnit ??
    attributes.shared_stock_unit ??
    attributes.sharedStockUnit ??
    productUnit
  const named = parseQuantityUnitText(variant?.name)
  const quantity = stated || named.quantity
  const unit = stated ? unitCode(statedUnit || productUnit) : named.unit
  const compatible = isSaleUnit(unit) && saleUnitTable[unit].dimension === saleUnitTable[productUnit].dimension
  const stockMultiplier = compatible ? stockMultiplierOf(quantity, unit, product) : 0
  return {
    enabled: Boolean(variant) && sellsByPackage(product) && stockMultiplier > 0.0000005,
    compatible,
    quantity,
    unit,
    productUnit,
    stockMultiplier,
    attributes,
    inferred: !stated && named.quantity > 0,
  }
}

export type FractionOption = {
  id: string
  label: string
  quantity: number
  unit: string
  stockMultiplier: number
  price: number
  cost: number
  code: string
  barcode: string
}

/** The ready-made portions of a product ("Dose 50 ml"). A code may open one of them only. */
export function normalizedFractionOptions(options: unknown, product: Fields): FractionOption[] {
  const codes = new Set<string>()
  const known: FractionOption[] = []
  for (const [index, entry] of listOf(options).entries()) {
    const quantity = positive(entry.quantity)
    const unit = unitCode(entry.unit || baseUnitOf(product))
    const stockMultiplier = stockMultiplierOf(quantity, unit, product)
    if (stockMultiplier <= 0.0000005 || known.length === 30) continue
    const option = {
      id: textOf(entry.id).slice(0, 40) || `fracao-${index + 1}`,
      label: textOf(entry.label).slice(0, 80) || `${String(quantity).replace('.', ',')} ${unit}`,
      quantity,
      unit,
      stockMultiplier,
      price: cents(entry.price),
      cost: positive(entry.cost),
      code: textOf(entry.code).slice(0, 60),
      barcode: textOf(entry.barcode).slice(0, 80),
    }
    for (const code of [option.code, option.barcode].filter(Boolean)) {
      if (codes.has(barcodeKey(code)))
        throw new Error(`O código “${code}” está repetido nas apresentações fracionadas.`)
      codes.add(barcodeKey(code))
    }
    known.push(option)
  }
  return known
}

const atPrice = (price: number) => ({
  price,
  regular_price: price,
  effective_price: price,
  standard_unit_price: price,
})

/** A portion is counted, and its price is that of one: the stock alone knows how much it holds. */
const portionUnit = 'UN'
const noQuantityPrice = { quantity_price_enabled: 0, quantity_price_value: 0 }

/** The product in the shape of a cart line that sells it loose, as a closed package or as a ready-made portion. */
export function applyPackageSaleMode<P extends Fields>(product: P, mode: unknown = 'unit'): P {
  if (!sellsByPackage(product)) return product
  const asked = textOf(mode).toLowerCase()
  const cost = positive(product.cost)
  const unitPrice = positive(product.sale_unit_price) || positive(product.price)
  if (asked === 'package') {
    const factor = packageFactor(product)
    return {
      ...product,
      ...atPrice(positive(product.sale_package_price) || unitPrice * factor),
      fraction_mode: 'package',
      stock_multiplier: factor,
      cost: cost * factor,
      unit: salePackageUnit(product),
      quantity_price_enabled: product.package_quantity_price_enabled || 0,
      quantity_price_min: product.package_quantity_price_min || 2,
      quantity_price_mode: product.package_quantity_price_mode || 'fixed',
      quantity_price_value: product.package_quantity_price_value || 0,
    }
  }
  if (asked === 'preset') {
    const multiplier = positive(product.fraction_preset_quantity_base) || 1
    return {
      ...product,
      ...atPrice(positive(product.fraction_preset_price)),
      fraction_mode: 'preset',
      stock_multiplier: multiplier,
      cost: positive(product.fraction_preset_cost) || cost * multiplier,
      unit: portionUnit,
      ...noQuantityPrice,
    }
  }
  return {
    ...product,
    ...atPrice(unitPrice),
    fraction_mode: 'unit',
    stock_multiplier: 1,
    cost,
    unit: baseUnitOf(product),
  }
}

/** The fields by which a line keeps the ready-made portion that it sells. */
export const fractionPresetFields = (option: FractionOption) => ({
  fraction_preset_id: option.id,
  fraction_preset_label: option.label,
  fraction_preset_quantity: option.quantity,
  fraction_preset_unit: option.unit,
  fraction_preset_quantity_base: option.stockMultiplier,
  fraction_preset_price: option.price,
  fraction_preset_cost: option.cost,
  fraction_preset_barcode: option.barcode,
  fraction_preset_code: option.code,
})

/** What one of many kilos or bottles costs is no price for a packet of them. A discount holds for each that is bought. */
const sharesQuantityPrice = (
  product: Fields,
  { productUnit, stockMultiplier }: ReturnType<typeof variantFractionStockInfo>,
): boolean => productUnit !== 'KG' && (stockMultiplier === 1 || product.quantity_price_mode === 'discount')

/** A variant that is a portion of the product's one stock, as a cart line. */
export function applyFractionVariant<P extends Fields>(product: P, variant: Fields): P {
  const portion = variantFractionStockInfo(product, variant)
  if (!portion.enabled) return product
  return {
    ...applyPackageSaleMode(product, 'unit'),
    ...atPrice(positive(variant.price)),
    fraction_mode: 'variant',
    stock_multiplier: portion.stockMultiplier,
    shared_fraction_stock: 1,
    fraction_preset_quantity_base: portion.stockMultiplier,
    fraction_preset_quantity: portion.quantity,
    fraction_preset_unit: portion.unit,
    unit: portionUnit,
    cost: positive(variant.cost) || positive(product.cost) * portion.stockMultiplier,
    ...(!sharesQuantityPrice(product, portion) && noQuantityPrice),
    ...(isSet(variant.quantity_price_override) && ownQuantityPrice(variant)),
  }
}

export const ownQuantityPrice = (variant: Fields) => ({
  quantity_price_enabled: variant.quantity_price_enabled || 0,
  quantity_price_min: variant.quantity_price_min || 6,
  quantity_price_mode: variant.quantity_price_mode || 'fixed',
  quantity_price_value: variant.quantity_price_value || 0,
})

/**
 * The catalog's product as this line sells it: loose, closed package, ready-made portion or portion variant. The cart
 * refreshes its lines with it and the sale prices them with it.
 */
export function productAsSold<P extends Fields>(product: P, line: Fields = {}, variant?: Fields | null): P {
  if (!sellsByPackage(product)) return product
  if (variant && variantFractionStockInfo(product, variant).enabled) return applyFractionVariant(product, variant)
  if (textOf(line.fraction_mode).toLowerCase() !== 'preset') return applyPackageSaleMode(product, line.fraction_mode)
  const id = textOf(line.fraction_preset_id)
  const option = normalizedFractionOptions(product.fraction_options_json, product).find(known => known.id === id)
  // A portion that left the catalog has no price any more, so it cannot be sold by mistake.
  const preset = option ? fractionPresetFields(option) : { fraction_preset_price: 0, fraction_preset_quantity_base: 0 }
  return applyPackageSaleMode({ ...product, ...preset }, 'preset')
}

export type FractionSaleInfo = {
  enabled: boolean
  mode: 'unit' | 'package' | 'preset' | 'variant'
  unitsPerPackage: number
  packageUnit: string
  baseUnit: string
  stockMultiplier: number
  saleUnit: string
  unitPrice: number
  unitCost: number
  sharedVariantStock: boolean
}

export function fractionalSaleInfo(product: Fields, line: Fields = {}, variant?: Fields | null): FractionSaleInfo {
  const enabled = sellsByPackage(product)
  const sold: Fields = productAsSold(product, line, variant)
  const mode = enabled ? (sold.fraction_mode as FractionSaleInfo['mode']) : 'unit'
  return {
    enabled,
    mode,
    unitsPerPackage: packageFactor(product),
    packageUnit: salePackageUnit(product),
    baseUnit: baseUnitOf(product),
    stockMultiplier: enabled ? decimals(positive(sold.stock_multiplier), 6) : 1,
    saleUnit: textOf(sold.unit) || 'UN',
    unitPrice: cents(sold.price),
    unitCost: positive(sold.cost),
    sharedVariantStock: mode === 'variant',
  }
}

/** Units of the product's stock that a line takes. */
export function fractionalStockQuantity(
  product: Fields,
  line: Fields,
  quantity: unknown,
  variant?: Fields | null,
): number {
  const sold = positive(quantity)
  const { enabled, stockMultiplier } = fractionalSaleInfo(product, line, variant)
  return enabled ? decimals(sold * stockMultiplier, 9) : sold
}
