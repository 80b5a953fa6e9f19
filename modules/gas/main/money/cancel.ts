/*
 * Cancels a delivery order on an administrator's PIN and a typed reason. An order with a sale is
 * ended by cancelling that sale; one without is ended directly through `endOrder`. Either way the
 * work runs under `atWorkOn`, the change is announced afterwards, and the answer is the order read
 * anew.
 */
import type { Fields } from '../../../../common/fields'
import { isOwnerAdminRole } from '../../../../common/people/roles'
import { type Approver, authorizeAdminPin } from '../../../../main/access/authorize'
import { PinRefused } from '../../../../main/access/pin-refusal'
import { durably } from '../../../../main/database/durable'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { cancelSaleAuthoritatively } from '../../../../main/sales-history/cancel/cancel'
import { assertDeliveriesHere } from '../access'
import { deliveriesChanged } from '../changed'
import { atWorkOn } from '../orders/at-work'
import { checkVersion, deliveryOrder } from '../orders/read'
import type { DeliveryOrderDetail } from '../records'
import { shortText } from '../values'
import { endOrder, fromDeliveries } from './end-order'

/** Calls an order off. Its sale goes with it; goods that were never sold are merely free again. */
export async function cancelOrder(input: Fields): Promise<DeliveryOrderDetail> {
  assertDeliveriesHere(input.id)
  // Comes before the order is read, so even a repeated cancellation needs a valid PIN.
  const approver = approverOf(input.pin)
  const reason = shortText(input.reason, 500)
  if (reason.length < 5) throw new Error('Informe o motivo do cancelamento (mínimo de 5 caracteres).')
  const order = deliveryOrder(input.id)
  // Stands before the version check, so a repeated request that still carries the old version gets
  // the cancelled order instead of an error.
  if (order.status === 'cancelled') return order
  checkVersion(order, input.version)
  if (order.status === 'in_transit' && input.returned !== true)
    throw new Error('Confirme que os produtos voltaram ao depósito antes de cancelar.')
  if (order.status === 'delivered')
    throw new Error('Pedido entregue: registre a devolução pela área Devoluções do PDV.')

  // Kept from before the wait and checked again after it, so that `endOrder` isn't reached under
  // another company's context.
  const company = tenantRequestContext()
  await atWorkOn(order.id, async () => {
    // Its sale ends the order with it, in one transaction.
    if (order.sale_id)
      await cancelSaleAuthoritatively({ saleId: order.sale_id, reason, approver, source: fromDeliveries })
    assertTenantRequestContext(company)
    if (deliveryOrder(order.id).status !== 'cancelled')
      durably(state.db, () => endOrder(order, { by: approver, reason, stamp: now(), withSale: order.sale_id !== null }))
  })
  deliveriesChanged()
  return deliveryOrder(order.id)
}

/**
 * The right to cancel sales isn't enough here: the approver's role must pass `isOwnerAdminRole` as
 * well.
 */
function approverOf(pin: unknown): Approver {
  const approver = authorizeAdminPin(pin, 'cancel_sale')
  if (!isOwnerAdminRole(approver.role))
    throw new PinRefused('Informe o PIN de um administrador ativo para cancelar a entrega.')
  return approver
}
