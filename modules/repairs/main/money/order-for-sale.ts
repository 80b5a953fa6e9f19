import { type Fields, idOf, numberOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { discountOnPart } from '../../../../common/selling/quote-line'
import { type ProductRow, productsByIds } from '../../../../main/catalog/product-rows'
import { productIdOf } from '../../../../main/sale/pricing/identity'
import { agreedPrice, type DocumentForSale, handedOver } from '../../../../main/sale/sale-line'
import { isRepaired } from '../orders/away'
import { itemType, storedItems } from '../orders/items'
import type { RepairItem } from '../records'
import { chargeableOrder } from './chargeable'

/**
 * What the till sells of an order, at the order's own prices. It may leave lines out or sell less of one; whatever goes
 * beyond the order is a line like any other.
 */
export function serviceOrderForSale(orderId: number, asked: readonly Fields[]): DocumentForSale {
  const order = chargeableOrder(orderId)
  const items = storedItems(order.id)
  const products = productsByIds(items.flatMap(({ product_id }) => product_id ?? []))
  const open = new Map(items.map(item => [item.id, { item, left: item.quantity }]))
  let sold = 0
  const lines = asked.map(line => {
    const itemId = idOf(line.technical_order_item_id)
    if (!itemId) return line
    const ordered = open.get(itemId)
    // Each save writes the items anew. The work of that day is in no catalog: it cannot be priced by anything else.
    if (!ordered)
      throw new Error(`A OS ${order.order_number} foi alterada depois de aberta no caixa. Abra a cobrança novamente.`)
    const { item, left } = ordered
    const quantity = numberOf(line.quantity)
    const isItsOwn = productIdOf(line) === (item.product_id ?? 0) || !item.product_id
    if (!isItsOwn || quantity > left + 0.0005)
      return { ...line, technical_order_item_id: undefined, manual_price_override: false, priceOverride: false }
    ordered.left -= quantity
    sold += lineTotal(item.unit_price, quantity)
    const goods = goodsOf(item, products.get(item.product_id ?? 0))
    return { ...line, ...goods, [agreedPrice]: item.unit_price, [handedOver]: isRepaired(order) }
  })
  const listed = roundCurrency(items.reduce((sum, item) => sum + lineTotal(item.unit_price, item.quantity), 0))
  const discount = Math.max(0, roundCurrency(listed - order.total))
  return { lines, discount: discountOnPart(discount, listed, roundCurrency(sold)) }
}

/** A part that nobody knows any more would be sold as a text; one that is only sold no more has its stock still. */
function goodsOf(item: RepairItem, product: ProductRow | undefined): Fields {
  if (item.product_id && !product)
    throw new Error(
      'O item da assistência está vinculado a um cadastro indisponível. Confira o catálogo antes de cobrar.',
    )
  const service = itemType(item, product) === 'service'
  if (product) return { id: product.id, productId: product.id, product_id: product.id, variant_id: item.variant_id }
  return {
    id: null,
    productId: null,
    product_id: null,
    name: item.description,
    unit: service ? 'SERV' : item.unit,
    cost: item.unit_cost,
    product_type: service ? 'service' : 'product',
  }
}
