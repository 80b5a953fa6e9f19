/*
 * Prices the lines that a till wants to sell for an online order. onlineOrderForSale opens the
 * order, stops if it cannot be charged, and then matches every asked line with what is still open
 * of the ordered lines. orderedGoods confirms that a matched line sells the same product and
 * variant before the order's price is put on it. The matched values add up as the lines are
 * walked, and the discount is worked out from that sum at the end.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { orderExtras, orderedPrice, orderFeeName, orderFeeSku } from '../../../common/selling/order-line'
import { chargeObstacle } from '../../../common/selling/order-steps'
import { discountOnPart, presentationOfQuoteItem } from '../../../common/selling/quote-line'
import { variantsByProduct } from '../../catalog/product-rows'
import { productIdOf, variantHints } from '../../sale/pricing/identity'
import { agreedPrice, type DocumentForSale, handedOver } from '../../sale/sale-line'
import { resolveSourceItem } from '../../tables/source-items'
import { type OnlineOrderDetail, onlineDetail } from '../detail'
import { inboxRow } from '../inbox'
import { isPacked } from '../packed'

type Ordered = OnlineOrderDetail['items'][number]

/** What an order from the online store charges, by its own prices. */
export function onlineOrderForSale(orderId: string, asked: readonly Fields[]): DocumentForSale {
  if (!inboxRow(idOf(orderId)))
    throw new Error('O pedido online não foi encontrado neste caixa. Abra o pedido e tente novamente.')
  const { items, sale } = onlineDetail(orderId)
  const obstacle = chargeObstacle(sale)
  if (obstacle) throw new Error(obstacle)
  const open = items.map(item => ({ item, left: item.quantity }))
  const extras = orderExtras(items, sale.total)

  // The fee is charged once: the first line with the fee's SKU and no product takes it and sets it
  // to 0, so a second such line goes through the matching below like goods.
  let fee = items.length ? extras.fee : 0
  let sold = 0
  const lines = asked.map(line => {
    if (fee && !productIdOf(line) && textOf(line.sku) === orderFeeSku) {
      const price = fee
      fee = 0
      return { ...line, ...feeLine, [agreedPrice]: price }
    }
    const quantity = numberOf(line.quantity)
    // Several lines may share one ordered line as long as its rest covers them. Of 2 ordered,
    // lines of 1.5 and 0.5 both match and leave 0; another 0.5 finds nothing and is sold outside
    // the order. The 0.0005 absorbs rounding: 0.3 less 0.1 twice leaves slightly under 0.1, and a
    // third 0.1 must still fit.
    const ordered = open.find(
      ({ item, left }) => item.online_order_item_id === idOf(line.online_order_item_id) && quantity <= left + 0.0005,
    )
    const goods = ordered && orderedGoods(ordered.item, line)
    // The cart marks every line of an order as priced by hand; beyond the order only another price is one.
    if (!goods) return { ...line, manual_price_override: false, priceOverride: false }
    ordered.left -= quantity
    const price = orderedPrice(ordered.item)
    sold += lineTotal(price, quantity)
    return { ...line, ...goods, [agreedPrice]: price, [handedOver]: isPacked(sale) }
  })
  // The map above has to finish first, because it fills the sum that decides which part of the
  // order's discount belongs to this sale.
  return { lines, discount: discountOnPart(extras.discount, extras.goods, roundCurrency(sold)) }
}

const feeLine = { id: null, productId: null, product_id: null, name: orderFeeName, quantity: 1, unit: 'UN', cost: 0 }

/** What was ordered, as this computer knows it; nothing where the line sells other goods or another size of them. */
function orderedGoods(item: Ordered, line: Fields): Fields | null {
  const { product } = resolveSourceItem(item)
  if (!product || product.id !== productIdOf(line)) return null
  const variants = variantsByProduct([product.id]).get(product.id)
  const { variant, fields } = presentationOfQuoteItem({ ...product, variants }, item)
  // A different variant is refused only when both sides name one; a line that names no variant
  // still matches and receives the ordered one.
  const chosen = idOf(variantHints(line).variantId)
  if (variant && chosen && chosen !== variant.id) return null
  if (fields.fraction_preset_id && fields.fraction_preset_id !== textOf(line.fraction_preset_id)) return null
  return {
    ...{ id: product.id, productId: product.id, product_id: product.id, cloud_sync_key: product.cloud_sync_key },
    ...(variant && { variant_id: variant.id, variant_cloud_sync_key: variant.cloud_sync_key }),
  }
}
