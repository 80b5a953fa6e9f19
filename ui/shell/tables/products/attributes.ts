/*
 * Reads the credit price and the unit code out of a loosely typed product row, falling back to a
 * default instead of throwing on unreadable attributes.
 */
import { roundCurrency } from '../../../../common/money'

type ProductRow = { [field: string]: unknown }

const isRecord = (value: unknown): value is ProductRow =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export function parseProductAttributes(product: ProductRow): ProductRow {
  // Attributes may come as JSON text or already parsed. Lists, null and broken JSON all end as an
  // empty record, so callers can read fields without a check.
  const stored = product.attributes_json || product.attributes
  if (typeof stored !== 'string') return isRecord(stored) ? stored : {}
  try {
    const parsed: unknown = JSON.parse(stored)
    return isRecord(parsed) ? parsed : {}
  } catch {
    return {}
  }
}

/** The price when the customer pays in instalments; 0 when there is none of its own. */
export function productCreditPrice(product: ProductRow): number {
  const price = roundCurrency(parseProductAttributes(product).credit_price)
  return Number.isFinite(price) && price > 0 ? price : 0
}

/**
 * The product type wins over the stored unit: a product sold by weight is "KG" even if its unit
 * says "UN".
 */
export function productUnitCode(product: ProductRow): string {
  if (product.product_type === 'weight') return 'KG'
  if (product.product_type === 'meter') return 'M'
  return String(product.unit || 'PC').toUpperCase()
}
