/*
 * Takes payment for a delivery order, marks it as arrived, or does both in one call. Money comes
 * first: a sale is created from the agreed lines and attached to the order, and only then can the
 * order become delivered, because that update demands a paid state. Both steps run inside
 * atWorkOn, which turns away a second call for the same order meanwhile. The order loaded at the
 * start is outdated after that, so the result is read anew.
 */
import type { Fields } from '../../../../common/fields'
import { afterCatalogChange } from '../../../../main/catalog/after-change'
import { durably } from '../../../../main/database/durable'
import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { createSale } from '../../../../main/sale/create'
import { saleAllowsNegativeStock, validateSaleStockPolicy } from '../../../../main/sale/stock/stock-policy'
import { assertDeliveriesHere } from '../access'
import { deliveriesChanged } from '../changed'
import { liveCustomer } from '../customers/data'
import { atWorkOn } from '../orders/at-work'
import { noteEvent } from '../orders/events'
import { deliveryMethod } from '../orders/methods'
import { checkVersion, deliveryOrder } from '../orders/read'
import type { DeliveryOrderDetail } from '../records'
import { closeRoutes } from '../routes/close'
import { centsIn } from '../values'
import { agreedItems, agreedLines } from './agreed-lines'
import { type Receipt, saleOfOrder } from './as-agreed'
import { attachSale } from './attach'

/** The customer has paid, the goods have arrived, or both at once when the driver is back. */
export async function receiveOrder(input: Fields): Promise<DeliveryOrderDetail> {
  assertDeliveriesHere(input.id)
  const order = deliveryOrder(input.id)
  if (order.status === 'cancelled') throw new Error('Pedido cancelado.')
  // Comes before the version check, so repeating a call that already went through returns the
  // order instead of a version error.
  if (order.status === 'delivered') return order
  checkVersion(order, input.version)
  const completes = input.completeDelivery === true
  if (completes && order.status !== 'in_transit')
    throw new Error('Vincule o pedido a uma saída antes de concluir a entrega.')

  const company = tenantRequestContext()
  await atWorkOn(order.id, async () => {
    // An order that was paid earlier goes straight to completion, without a second sale.
    if (!order.sale_id) await takeMoney(order, input)
    assertTenantRequestContext(company)
    if (completes) complete(order)
  })
  deliveriesChanged()
  return deliveryOrder(order.id)
}

async function takeMoney(order: DeliveryOrderDetail, input: Fields): Promise<void> {
  if (input.confirmed !== true) throw new Error('Confirme que o pagamento foi efetivamente recebido.')
  const receipt = receiptOf(order, input)
  const lines = agreedLines(agreedItems(order))
  if (order.status === 'waiting') {
    // It can still be changed or called off. What is on the road already has to be booked as it was handed over.
    liveCustomer(order.customer_id ?? 0, 'Este cliente não está mais disponível. Selecione um cliente ativo novamente.')
    validateSaleStockPolicy(lines, { allowNegative: saleAllowsNegativeStock() })
  }
  const company = tenantRequestContext()
  const sale = await createSale(saleOfOrder(order, lines, receipt))
  // state.db is looked up at each use, so the company noted before the await is checked again
  // before anything is written.
  assertTenantRequestContext(company)
  // The till shows what is left of the goods, and has not sold these itself.
  const ids = sale.stockUpdates.map(({ id }) => id)
  afterCatalogChange({ ids, reason: 'dos clientes e vendas de entregas', source: 'gas-delivery' })
  // The sale may have been stored by an earlier try, of which the order knows nothing.
  if (!deliveryOrder(order.id).sale_id) durably(state.db, () => attachSale(order.id, sale.id, receipt, now()))
}

function receiptOf(order: DeliveryOrderDetail, { methodCode, receivedAmount }: Fields): Receipt {
  const method = deliveryMethod(methodCode || order.method_code)
  const total = order.total_cents
  const isGiven = receivedAmount !== undefined && receivedAmount !== null && receivedAmount !== ''
  const handedOver = isGiven ? centsIn(receivedAmount) : order.change_for_cents || total
  // Only cash can bring change: a total of 9000 with 10000 handed over gives 1000. Other kinds
  // count as exactly the total, whatever amount was sent.
  const received = method.kind === 'cash' ? handedOver : total
  if (received < total) throw new Error('O valor recebido é menor que o total.')
  return { methodCode: method.code, methodName: method.name, received, change: received - total }
}

function complete({ id, route_id }: DeliveryOrderDetail): void {
  const stamp = now()
  durably(state.db, () => {
    // The conditions are tested in the update itself, against the stored row and not the copy
    // loaded before the payment.
    const done = statement(
      state.db,
      `UPDATE ${deliveryOrders.name} SET status = 'delivered', delivered_at = @stamp, updated_at = @stamp,
         version = version + 1 WHERE id = @id AND status = 'in_transit' AND payment_state = 'paid'`,
    ).run({ id, stamp })
    // No changed row means the order is not on the road or not paid; throwing here comes before
    // the event and the routes.
    if (!done.changes) throw new Error('Recebimento não foi confirmado. Atualize o pedido.')
    noteEvent('Entrega concluída', { orderId: id, routeId: route_id }, stamp)
    // Runs after the update, so this order already counts as delivered when the routes are looked
    // at.
    closeRoutes(stamp)
  })
}
