import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { moneyOf, optionText } from '../marketplace'

/** What the channel has and what the customer still pays: for the ticket, and for whoever hands the order over. */
const paymentText = (order: Fields): string => {
  const { prepaid, toCollect } = moneyOf(order)
  return `Pago no canal: ${moneyText(prepaid)} • Cobrar: ${moneyText(toCollect)}`
}

/** A marketplace's order in the words of the kitchen. */
export function kitchenOrderOf(order: Fields): Fields {
  const collects = numberOf(order.collectCents) > 0
  return {
    order_number: `${textOf(order.provider)} #${textOf(order.number).replace(/^#/, '')}`,
    customer_name: order.customer,
    customer_phone: order.phone,
    shipping_address: order.address,
    created_at: order.createdAt,
    payment_status: order.paidInChannel && !collects ? 'paid' : 'pending',
    payment_timing: collects ? 'at_delivery' : '',
    total_cents: order.totalCents,
    notes: [textOf(order.notes), paymentText(order)].filter(Boolean).join('\n'),
    items: listOf(order.items).map(item => ({
      name: item.name,
      quantity: item.quantity,
      notes: [textOf(item.notes), ...listOf(item.options).map(optionText)].filter(Boolean).join(' • '),
    })),
  }
}
