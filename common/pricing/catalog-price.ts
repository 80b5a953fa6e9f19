import { type Fields, isSet, numberOf, textOf } from '../fields'
import { parseProductAttributes } from './fractions'
import { cents } from './rounding'

export const isServiceType = (type: unknown): boolean =>
  ['service', 'servico', 'serviço'].includes(textOf(type).toLowerCase())

/** Work rather than goods: it goes on a document of its own. */
export const isServiceLine = (line: Fields): boolean => isServiceType(line.product_type ?? line.productType)

const soldAs = (line: Fields, ...modes: string[]): boolean =>
  isSet(line.fraction_sale_enabled) && modes.includes(textOf(line.fraction_mode))

/** "Pacote 5 kg", "Dose 50 ml": one of it has a price, whatever its content is measured in. */
export const isPortion = (line: Fields): boolean => soldAs(line, 'preset', 'variant')

/** A closed package and a portion are counted; the same product, sold loose, is measured. */
const isPacked = (line: Fields): boolean => soldAs(line, 'package') || isPortion(line)

/** Kilograms on a scale. */
export const isWeightProduct = (line: Fields): boolean =>
  !isPacked(line) && (line.product_type === 'weight' || textOf(line.unit).toUpperCase() === 'KG')

export const isMeterProduct = (line: Fields): boolean =>
  !isPacked(line) && (line.product_type === 'meter' || textOf(line.unit).toUpperCase() === 'M')

/** Whether the promotional price is in force on a business date ("2026-07-31"). */
export function promotionActive(product: Fields, today: string): boolean {
  const start = textOf(product.promotion_start).slice(0, 10)
  const end = textOf(product.promotion_end).slice(0, 10)
  const price = numberOf(product.promotion_price)
  return (
    isSet(product.promotion_enabled) &&
    price > 0 &&
    price < numberOf(product.price) &&
    (!start || start <= today) &&
    (!end || end >= today)
  )
}

/**
 * The price from a minimum quantity on. The rule is the product's or the variant's; its value is the price itself or
 * what is taken off, and it never makes anything dearer or free.
 */
export function quantityPrice(standard: number, rule: Fields, quantity: number): { price: number; applied: boolean } {
  const minimum = Math.max(1, Math.trunc(numberOf(rule.quantity_price_min) || 6))
  const value = cents(rule.quantity_price_value)
  const price = rule.quantity_price_mode === 'discount' ? cents(standard - value) : value
  const applied = value > 0 && quantity >= minimum && price > 0 && price < standard
  return { price: applied ? price : standard, applied }
}

/** Weighed goods, goods by the metre and services have one price at any quantity. */
export const takesQuantityPrice = (line: Fields): boolean =>
  !isWeightProduct(line) && !isMeterProduct(line) && !isServiceType(line.product_type)

export type CatalogPrice = {
  regularPrice: number
  basePrice: number
  expectedPrice: number
  promotionApplied: boolean
  quantityApplied: boolean
}

/** What the catalog asks for one unit when this many are bought. */
export function catalogPrice(
  product: Fields,
  variant: Fields | null | undefined,
  quantity: number,
  today: string,
): CatalogPrice {
  const regularPrice = cents(variant?.price || product.price)
  const promotionApplied = !variant && promotionActive(product, today)
  const basePrice = promotionApplied ? cents(product.promotion_price) : regularPrice
  const rule = variant && isSet(variant.quantity_price_override) ? variant : product
  const bulk = takesQuantityPrice(product)
    ? quantityPrice(basePrice, rule, quantity)
    : { price: basePrice, applied: false }
  return { regularPrice, basePrice, expectedPrice: bulk.price, promotionApplied, quantityApplied: bulk.applied }
}

/** What a variant costs when it is bought on store credit; 0 when it has no price of its own for that. */
export const variantCreditPrice = (variant: Fields | null | undefined): number =>
  cents(parseProductAttributes(variant).credit_price)
