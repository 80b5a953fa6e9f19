import { orderNumber } from '../orders/read'
import type { DeliveryOrderDetail, DeliveryRouteDetail } from '../records'
import {
  addressRows,
  center,
  joined,
  line,
  moment,
  nameOf,
  type Paper,
  paper,
  paymentBox,
  reais,
  rows,
  section,
  stateOf,
  text,
  usualPaper,
} from './paper'

/** What one driver takes along: what to collect in all, the change for it, and every stop. */
export function routeHtml(route: DeliveryRouteDetail, options: Paper = {}): string {
  const { company, width } = { ...usualPaper(), ...options }
  const standing = route.orders.filter(({ status }) => status !== 'cancelled')
  const unpaid = standing.filter(({ payment_state }) => payment_state !== 'paid')
  const sum = (amount: (order: DeliveryOrderDetail) => number) =>
    reais(unpaid.reduce((all, order) => all + amount(order), 0))
  const change = sum(({ change_for_cents, total_cents }) => Math.max(0, change_for_cents - total_cents))
  const body = rows(
    section(
      `<h1>${text(company)}</h1>`,
      center(`SAÍDA #${route.id}`, 'number'),
      center(joined(' · ', `<b>${text(route.driver_name)}</b>`, text(route.plate))),
      center(joined(' · ', text(route.vehicle), moment(route.created_at)), 'small'),
    ),
    section(
      line(`${standing.length} pedidos · A receber ${sum(order => order.total_cents)}`, 'strong'),
      line(`Troco a levar: ${change}`),
    ),
    route.notes && section(line(`Obs. saída: ${text(route.notes)}`, 'notes')),
    ...route.orders.map(stop),
  )
  return paper(body, width)
}

function stop(order: DeliveryOrderDetail): string {
  const { customer, notes } = order
  return section(
    `<h2>${order.number || orderNumber(order.id)} · ${text(stateOf(order))}</h2>`,
    line(`Pedido: ${moment(order.created_at)}`, 'small'),
    line(`<b>${text(customer.name)}</b> · ${text(customer.phone)}`),
    addressRows(order),
    customer.reference && line(`Referência: ${text(customer.reference)}`),
    order.scheduled_at && line(`Agendada: ${moment(order.scheduled_at)}`),
    ...order.items.map(item => line(nameOf(item))),
    paymentBox(order),
    notes && line(`Obs.: ${text(notes)}`, 'notes'),
  )
}
