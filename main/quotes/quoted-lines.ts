import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { lineTotal } from '../../common/pricing/totals'
import {
  discountOnPart,
  presentationOfQuoteItem,
  quotedPrice,
  quoteFreightName,
  quoteFreightSku,
} from '../../common/selling/quote-line'
import { productsByIds, variantsByProduct } from '../catalog/product-rows'
import { variantHints } from '../sale/pricing/identity'
import { agreedPrice, type DocumentForSale } from '../sale/sale-line'
import type { QuoteItem } from './normalize'
import type { QuoteRecord } from './records'

type Quoted = Pick<QuoteItem, 'id' | 'productId' | 'sku' | 'barcode' | 'description' | 'quantity' | 'unit'> & Fields

const isFreight = ({ sku, productId }: Quoted) => !productId && sku === quoteFreightSku

/** A quote's freight is sold like one of its lines. */
const itemsOf = ({ items, additional }: QuoteRecord): Quoted[] => [
  ...items,
  {
    id: quoteFreightSku,
    productId: null,
    sku: quoteFreightSku,
    barcode: '',
    description: quoteFreightName,
    quantity: 1,
    unit: 'UN',
    unitPrice: additional,
  },
]

/**
 * What the till sells of a quote, at the quoted prices. It may leave lines out or sell less of one; whatever goes beyond
 * the quote is a line like any other, at the catalog's price.
 */
export function quotedForSale(quote: QuoteRecord, asked: readonly Fields[]): DocumentForSale {
  const open = itemsOf(quote).map(item => ({ item, left: item.quantity }))
  const products = productsByIds(open.flatMap(({ item }) => item.productId ?? []))
  const variants = variantsByProduct(products.keys())
  const goodsOf = (item: Quoted, line: Fields) => {
    const product = products.get(item.productId ?? 0)
    return product ? quotedGoods({ ...product, variants: variants.get(product.id) }, item, line) : freeGoods(item)
  }

  let sold = 0
  const lines = asked.map(line => {
    const product = idOf(line.id) || idOf(line.productId) || idOf(line.product_id)
    const id = textOf(line.quote_item_id) || (product ? '' : textOf(line.sku))
    if (!id) return line
    const quantity = numberOf(line.quantity)
    const quoted = open.find(
      ({ item, left }) => item.id === id && (!product || product === item.productId) && quantity <= left + 0.0005,
    )
    const goods = quoted && goodsOf(quoted.item, line)
    // The cart marks every line of a quote as priced by hand; beyond the quote only another price is one.
    if (!goods) return { ...line, manual_price_override: false, priceOverride: false }
    quoted.left -= quantity
    const price = quotedPrice(quoted.item)
    if (!isFreight(quoted.item)) sold += lineTotal(price, quantity)
    return { ...line, ...goods, [agreedPrice]: price }
  })
  const goods = open.filter(({ item }) => !isFreight(item))
  const listed = roundCurrency(goods.reduce((sum, { item }) => sum + lineTotal(quotedPrice(item), item.quantity), 0))
  const discount = Math.max(0, roundCurrency(listed + quote.additional - quote.total))
  return { lines, discount: discountOnPart(discount, listed, roundCurrency(sold)) }
}

const freeGoods = (item: Quoted): Fields => ({
  id: null,
  productId: null,
  product_id: null,
  name: item.description,
  sku: item.sku,
  barcode: item.barcode,
  unit: item.unit,
  cost: 0,
})

/** The quoted product as it was quoted; nothing when the line sells another size, box or portion of it. */
function quotedGoods(product: Fields, item: Quoted, line: Fields): Fields | null {
  const { variant, fields } = presentationOfQuoteItem(product, item)
  const chosen = idOf(variantHints(line).variantId)
  if (variant && chosen && chosen !== variant.id) return null
  const mode = textOf(line.fraction_mode).toLowerCase() || 'unit'
  if (fields.fraction_mode && fields.fraction_mode !== mode) return null
  if (fields.fraction_preset_id && fields.fraction_preset_id !== textOf(line.fraction_preset_id)) return null
  return {
    id: product.id,
    productId: product.id,
    product_id: product.id,
    cloud_sync_key: product.cloud_sync_key,
    sku: item.sku,
    barcode: item.barcode,
    ...(variant && { variant_id: variant.id, variant_cloud_sync_key: variant.cloud_sync_key }),
  }
}
