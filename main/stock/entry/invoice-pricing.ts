import { positive, textOf, writtenNumber } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import { updateSize } from '../../catalog/price-and-stock/sizes'
import type { VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type InvoicePrices = {
  productId: number
  variantId: number
  /** 0 leaves the price as it is. */
  salePrice: number
  /** Of a sale on credit; empty leaves it as it is. */
  creditPrice?: number | string | null
  stamp: string
}

/** Gives a size the prices that were decided with the supplier's invoice. */
export function applyInvoiceVariantPricing({
  productId,
  variantId,
  salePrice,
  creditPrice,
  stamp,
}: InvoicePrices): void {
  const size = statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ? AND product_id = ?').get(
    variantId,
    productId,
  )
  if (!size) throw new Error('Variação da nota não encontrada.')
  const attributes = storedRecord(size.attributes_json)
  if (textOf(creditPrice)) {
    const price = writtenNumber(textOf(creditPrice))
    if (!(price >= 0 && Number.isFinite(price))) throw new Error('Confira o preço a prazo da variação na nota.')
    attributes.credit_price = roundCurrency(price)
  }
  updateSize(size, { price: positive(salePrice) || size.price, attributes_json: JSON.stringify(attributes) }, stamp)
}
