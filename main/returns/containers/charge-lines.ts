import { type Fields, idOf, isSet, textOf } from '../../../common/fields'
import { containerChargeMark, isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { ProductRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { saleCatalogPricing } from '../../sale/pricing/catalog-pricing'
import { containersFor, linkedReturnProduct } from './product'

const returnableSaleSourceLineKey = (line: Fields, position: number): string =>
  textOf(line.line_key ?? line.lineKey) || `${productIdOf(line)}:${idOf(line.variant_id ?? line.variantId)}:${position}`

const productIdOf = (line: Fields) => idOf(line.id) || idOf(line.productId) || idOf(line.product_id)

type Returnable = Pick<
  ProductRow,
  'id' | 'name' | 'returnable_enabled' | 'return_product_id' | 'return_product_catalog_key' | 'return_quantity'
>

function returnableProducts(ids: readonly number[]): Map<number, Returnable> {
  const rows = statement<Returnable>(
    state.db,
    `SELECT id, name, returnable_enabled, return_product_id, return_product_catalog_key, return_quantity
     FROM products WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(ids))
  return new Map(rows.map(row => [row.id, row]))
}

/**
 * Puts one up-to-date charge line behind each line that is sold in a container, and drops every other charge line.
 * Quantity and price come from the catalog; a charge line that was stored before keeps its identity.
 */
export function reconcileReturnableSaleItems(lines: readonly Fields[], { includeCharges = true } = {}): Fields[] {
  const given = lines.filter(Boolean)
  const charges = given.filter(isReturnableSaleCharge)
  const products = returnableProducts(given.map(productIdOf))
  return given.flatMap((line, position): Fields[] => {
    if (isReturnableSaleCharge(line)) return []
    const productId = productIdOf(line)
    const product: Fields = products.get(productId) ?? line
    const container = includeCharges && isSet(product.returnable_enabled) ? linkedReturnProduct(product) : null
    if (!container) return [line]

    const key = returnableSaleSourceLineKey(line, position)
    const source = textOf(line.line_key ?? line.lineKey) ? line : { ...line, line_key: key }
    const kept = take(
      charges,
      charge => textOf(charge.returnable_source_line_key ?? charge.returnableSourceLineKey) === key,
      charge =>
        productId > 0 && idOf(charge.returnable_source_product_id ?? charge.returnableSourceProductId) === productId,
    )
    const quantity = containersFor(line.quantity, product.return_quantity)
    const price = saleCatalogPricing(container, null, quantity)
    const charge = {
      ...kept,
      ...container,
      id: container.id,
      productId: container.id,
      product_id: container.id,
      name: container.name || 'Vasilhame retornável',
      quantity,
      price: price.expectedPrice,
      unit_price: price.expectedPrice,
      standard_unit_price: price.basePrice,
      regular_price: price.regularPrice || price.expectedPrice,
      line_key: containerChargeMark + key,
      returnable_charge: 1,
      returnable_enabled: 0,
      return_product_id: null,
      return_product_catalog_key: '',
      returnable_source_line_key: key,
      returnable_source_product_id: productId || null,
      returnable_source_product_name: textOf(product.name) || textOf(line.name) || 'Produto principal',
      manual_price_override: false,
      priceOverride: false,
      synthetic: false,
      notes: '',
    }
    return [source, charge]
  })
}

function take(charges: Fields[], ...wishes: ((charge: Fields) => boolean)[]): Fields | undefined {
  for (const fits of wishes) {
    const at = charges.findIndex(fits)
    if (at >= 0) return charges.splice(at, 1)[0]
  }
  return undefined
}
