import { idOf, isSet, textOf } from '../../../../../common/fields'
import { storedRecord } from '../../../../../common/json'
import { itemsSubtotal } from '../../../../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../../../../common/selling/line-kinds'
import { localIsoDate } from '../../../../../ui/shell/words/dates'
import { onShopClock } from '../../../../../ui/shell/words/shop-clock'
import { changedSums } from '../../../common/changed-order'
import type { CheckoutSnapshot } from '../../../main/checkout/snapshot'
import type { OrderProduct } from '../../../main/orders/products'
import type { DeliveryCustomer } from '../../../main/records'
import type { ContainerAnswer } from '../../till/ContainerQuestion'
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
  /** The price of a container: it follows its product. */
  charge?: { of: string; perPiece: number }
  /** Of a new line: what its container would cost. */
  container?: OrderProduct['container']
}

export type Draft = {
  customerId: number
  customer: DeliveryCustomer
  items: readonly DraftLine[]
  /** Whether the customer pays for those of what was added. */
  containers: ContainerAnswer
  paymentTiming: Order['payment_timing']
  methodCode: string
  changeFor: number | null
  deliveryFee: number
  /** By the shop's clock, as a field for date and time holds it. */
  scheduledAt: string
  notes: string
}

export function draftOf(order: Order): Draft {
  const { items: sold = [] } = storedRecord<CheckoutSnapshot>(order.checkout_json)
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
    // Whoever gave back the empty ones for the first will do so for the next.
    containers:
      sold.some(({ returnable_enabled }) => isSet(returnable_enabled)) && !sold.some(isReturnableSaleCharge)
        ? 'unpaid'
        : '',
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
export function withProduct({ items, containers }: Goods, product: OrderProduct): readonly DraftLine[] {
  const known = items.find(
    line => !line.charge && line.productId === product.id && line.variantId === idOf(product.variant_id),
  )
  if (known) return withQuantity(items, known, known.quantity + 1)
  const { id: productId, variant_id: variantId, name, variant_name, price, container } = product
  const key = `new ${productId} ${variantId}`
  const added = { key, productId, variantId, name, variant_name, price, container, quantity: 1 }
  return [...items, added, ...(containers === 'paid' ? containersOf(added) : [])]
}

type Goods = Pick<Draft, 'items' | 'containers'>

/** One line less. Whoever takes out the last container that was added doesn't pay for them. */
export function without({ items: before, containers }: Goods, line: DraftLine): Goods {
  const items = withQuantity(before, line, 0)
  const added = items.filter(({ container }) => container)
  const isPaid = added.some(({ key }) => items.some(({ charge }) => charge?.of === key))
  return { items, containers: containers === 'paid' && added.length && !isPaid ? 'unpaid' : containers }
}

/** What was added, with the containers that the customer pays for or without any. */
export function withContainers(items: readonly DraftLine[], answer: ContainerAnswer): readonly DraftLine[] {
  const added = new Set(items.map(({ container, key }) => container && key))
  return items
    .filter(({ charge }) => !charge || !added.has(charge.of))
    .flatMap(line => [line, ...(answer === 'paid' ? containersOf(line) : [])])
}

/** Those that come with a line that was added. */
function containersOf({ key = '', quantity, container }: DraftLine): DraftLine[] {
  if (!container) return []
  const { name, price, perPiece } = container
  const charge = { of: key, perPiece }
  return [{ productId: 0, variantId: 0, name, variant_name: '', price, quantity: quantity * perPiece, charge }]
}

/** What the containers of all that was added cost. */
export const addedContainers = ({ items }: Pick<Draft, 'items'>): number => itemsSubtotal(items.flatMap(containersOf))

/** As they are saved: a container goes with its product. */
export function goodsOf(items: readonly DraftLine[]) {
  const paid = new Set(items.map(({ charge }) => charge?.of))
  return items
    .filter(({ charge }) => !charge)
    .map(({ id, productId, variantId, quantity, key }) => ({
      ...{ id, productId, variantId, quantity },
      withContainer: !!key && paid.has(key),
    }))
}

export function totalOf(order: Order, { items, deliveryFee }: Pick<Draft, 'items' | 'deliveryFee'>): number {
  const { agreedDiscount: agreed } = storedRecord<CheckoutSnapshot>(order.checkout_json)
  return changedSums({ ...order, agreed }, itemsSubtotal(items), deliveryFee).total
}
