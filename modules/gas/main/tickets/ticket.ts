import { orderNumber } from '../orders/read'
import type { DeliveryOrderDetail } from '../records'
import {
  addressRows,
  center,
  line,
  moment,
  nameOf,
  type Paper,
  pair,
  paper,
  paymentBox,
  reais,
  rows,
  section,
  stateOf,
  text,
  usualPaper,
} from './paper'

export type Copy = 'driver' | 'customer'

/** One order on paper: where it goes, what is in it and what the customer pays. */
export function receiptHtml(order: DeliveryOrderDetail, options: Paper & { copy?: Copy } = {}): string {
  const { company, width, copy = 'driver' } = { ...usualPaper(), ...options }
  const { customer, route, notes, fee_cents: fee, discount_cents: discount } = order
  const via = copy === 'customer' ? 'VIA DO CLIENTE' : 'VIA DA ENTREGA'
  const body = rows(
    section(
      `<h1>${text(company)}</h1>`,
      center(`PEDIDO ${order.number || orderNumber(order.id)}`, 'number'),
      center(`${via} · ${text(stateOf(order))}`, 'small'),
      center(moment(order.created_at), 'strong'),
    ),
    section(
      line(text(customer.name), 'name'),
      line(`Tel.: ${text(customer.phone)}`),
      addressRows(order),
      customer.reference && line(`<b>Referência:</b> ${text(customer.reference)}`),
      order.scheduled_at && line(`<b>Agendada:</b> ${moment(order.scheduled_at)}`),
    ),
    paymentBox(order),
    section(
      ...order.items.map(item =>
        rows(
          pair(nameOf(item), reais(item.total_cents), 'row strong'),
          item.quantity !== 1 && line(`${reais(item.price_cents)} / ${text(item.unit || 'un')}`, 'small'),
        ),
      ),
      fee !== 0 && pair('Entrega / acréscimo', reais(fee)),
      discount !== 0 && pair('Desconto', `− ${reais(discount)}`),
      pair('TOTAL', reais(order.total_cents), 'grand'),
    ),
    route &&
      section(
        line(`<b>Entregador:</b> ${text(route.driver_name)}`),
        line(
          [
            route.vehicle,
            route.plate && `Placa ${route.plate}`,
            `Saída #${route.id}`,
            order.dispatched_at && moment(order.dispatched_at),
          ]
            .filter(Boolean)
            .map(text)
            .join(' · '),
          'small',
        ),
      ),
    notes && section(line(`<b>Obs.:</b> ${text(notes)}`, 'notes')),
    copy === 'driver' && order.status !== 'cancelled' && line(`Recebido por: ${'_'.repeat(20)}`),
  )
  return paper(body, width)
}
