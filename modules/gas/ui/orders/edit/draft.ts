import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { storedRecord } from '../../../../../common/json'
import { toCents } from '../../../../../common/money'
import { isReturnableSaleCharge } from '../../../../../common/selling/line-kinds'
import { localIsoDate } from '../../../../../ui/shell/words/dates'
import { onShopClock } from '../../../../../ui/shell/words/shop-clock'
import type { OrderProduct } from '../../../main/orders/products'
import type { DeliveryCustomer } from '../../../main/records'
import type { Order } from '../order'

export type DraftLine = {
  /** Of a line that the order has; without it, it is a new one. */
  id?: number
  productId: number
  variantId: number
  name: string
  variant_name: string
  quantity: number
  /** In reais. */
  price: number
  /** Under which a container's price names it. */
  key?: string
  /** The price of a container: it follows its product, and nobody edits it. */
  charge?: { of: string; perPiece: number }
}

export type Draft = {
  customerId: number
  customer: DeliveryCustomer
  items: readonly DraftLine[]
  paymentTiming: Order['payment_timing']
  methodCode: string
  changeFor: number | null
  deliveryFee: number
  /** By the shop's clock, as a field for date and time holds it. */
  scheduledAt: string
  notes: string
}

export function draftOf(order: Order): Draft {
  const { items: sold = [] } = storedRecord<{ items?: Fields[] }>(order.checkout_json)
  const keys = sold.map(({ line_key }) => textOf(line_key))
  const chargeAt = (at: number) => {
    if (!isReturnableSaleCharge(sold[at] ?? {})) return undefined
    const of = textOf(sold[at]!.returnable_source_line_key)
    const { quantity = 1 } = order.items[keys.indexOf(of)] ?? {}
    return { of, perPiece: order.items[at]!.quantity / quantity }
  }
  return {
    customerId: order.customer_id ?? 0,
    customer: order.customer,
    items: order.items.map((item, at) => ({
      id: item.id,
      productId: item.product_id,
      variantId: item.variant_id,
      name: item.name,
      variant_name: item.variant_name,
      quantity: item.quantity,
      price: item.price_cents / 100,
      key: keys[at],
      charge: chargeAt(at),
    })),
    paymentTiming: order.payment_timing,
    methodCode: order.method_code,
    changeFor: order.change_for_cents ? order.change_for_cents / 100 : null,
    deliveryFee: order.fee_cents / 100,
    scheduledAt: order.scheduled_at && shopMinute(order.scheduled_at),
    notes: order.notes,
  }
}

function shopMinute(moment: string): string {
  const at = onShopClock(moment)
  const time = [at.getHours(), at.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')
  return `${localIsoDate(at)}T${time}`
}

/** Another quantity of one line, or none of it any more; its containers with it. */
export const withQuantity = (items: readonly DraftLine[], line: DraftLine, quantity: number): readonly DraftLine[] =>
  items.flatMap(other => {
    const isContainer = other.charge && line.key && other.charge.of === line.key
    if (other !== line && !isContainer) return other
    return quantity > 0 ? { ...other, quantity: quantity * (isContainer ? other.charge!.perPiece : 1) } : []
  })

/** One more of what the order has already, or a new line. */
export function withProduct(items: readonly DraftLine[], product: OrderProduct): readonly DraftLine[] {
  const known = items.find(
    line => !line.charge && line.productId === product.id && line.variantId === idOf(product.variant_id),
  )
  if (known) return withQuantity(items, known, known.quantity + 1)
  const { id: productId, variant_id: variantId, name, variant_name, price } = product
  return [...items, { productId, variantId, name, variant_name, price, quantity: 1 }]
}

export const totalCents = (
  { items, deliveryFee }: Pick<Draft, 'items' | 'deliveryFee'>,
  discountCents: number,
): number =>
  items.reduce((sum, { price, quantity }) => sum + Math.round(toCents(price) * quantity), 0) +
  toCents(deliveryFee) -
  discountCents
