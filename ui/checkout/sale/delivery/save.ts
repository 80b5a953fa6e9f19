import { numberOf } from '../../../../common/fields'
import { toCents } from '../../../../common/money'
import type { SaleCheckoutSnapshot } from '../../../../common/selling/sale'
import type { DeliveryOrderDetail } from '../../../../modules/gas/main/records'
import { withReturnableLines } from '../../../pos/cart/returnable-lines'
import { checkoutFigures } from '../../../pos/figures'
import { resetSaleTab } from '../../../pos/reset-tab'
import { pos, setCart, setPos, updateDraft } from '../../../pos/state'
import { focusPayment, openWindow, setWindows } from '../../../pos/windows'
import { rendererApi, type UiError } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { unsoldLines } from '../after/unsold-lines'
import { neighbours } from '../neighbours'
import { buildSalePayload, deliveryRecord } from '../payload'
import { receiptPrintMode } from '../print-choice'
import { clearedCheckout } from '../receiving'
import { doorMethod, missingAtDoor } from './door'

/** Address, customer and time, before anything is charged or stored. Fails with what is missing, and leads there. */
export async function validateDelivery(): Promise<void> {
  const missing = missingAtDoor(pos().draft.customer)
  if (missing === 'customer') {
    openWindow('customer', { customerMode: 'select' })
    throw new Error('Selecione ou cadastre um cliente ativo para vincular a entrega.')
  }
  if (missing) {
    const ofCustomer = missing === 'name' || missing === 'phone'
    setPos({ checkoutStep: ofCustomer ? 'details' : 'payment' })
    setWindows({ customerFields: ofCustomer })
    focusPayment()
  }
  await rendererApi.invoke('gas:checkoutValidate', deliveryRecord(pos().draft))
}

/** The customer pays at the door: the order is stored, and becomes a sale when the money is there. */
export async function savePendingDelivery(): Promise<void> {
  const sale = buildSalePayload()
  const { checkoutTotal, petPlanCredit } = checkoutFigures(pos())
  const { businessProfile, draft } = pos()
  const order = await rendererApi.invoke('gas:checkoutSave', {
    ...deliveryRecord(sale),
    requestId: sale.requestId,
    paymentTiming: 'delivery',
    methodCode: doorMethod()?.code ?? 'cash',
    changeFor: numberOf(sale.customer.deliveryChangeFor524),
    checkout: {
      items: sale.cart,
      discount: sale.discount + petPlanCredit,
      manualDiscount: sale.manualDiscount,
      discountAuthorizationToken: sale.discountAuthorizationToken,
      surchargeMode: sale.surchargeMode,
      surchargeValue: sale.surchargeValue,
      surchargeLabel: sale.surchargeLabel,
      returnableDepositMode: sale.returnableDepositMode,
      displayedCheckoutTotal: checkoutTotal,
      petshopContext: businessProfile === 'petshop' ? draft.petshopContext : null,
    },
  })
  const difference = handOver(order, sale, checkoutTotal)
  // Saved before, unheard, it may have been received meanwhile.
  if (difference || order.sale_id) notify(difference || asItStands(order), 'warning', 9000)
  else notify(`${order.number} salvo como pendente. Confirme o recebimento quando o cliente pagar.`)
  if (receiptPrintMode() !== 'always') return
  await rendererApi
    .invoke('gas:print', { id: order.id, copy: 'driver' })
    .catch(failure => notify(`Pedido salvo. Não imprimiu: ${errorMessage(failure, 'confira a impressora')}`, 'error'))
}

/**
 * The order has the cart: the till is free. One that had been saved before, unheard, holds what was in the cart then; what
 * was added since stays, and the operator is told.
 */
function handOver(order: DeliveryOrderDetail, sale: SaleCheckoutSnapshot, total: number): string {
  const sold = order.items.map(({ product_id, variant_id, total_cents, name, quantity }) => ({
    ...{ productId: product_id, variantId: variant_id, name, quantity },
    total: total_cents / 100,
  }))
  const { left, missing } = unsoldLines(sale.cart, sold)
  setPos(clearedCheckout)
  resetSaleTab(sale.tabId)
  if (left.length) {
    setCart(withReturnableLines(left))
    const { customer, fulfillmentType, collectionMode } = sale
    updateDraft({ customer, fulfillmentType, collectionMode })
  }
  firePageEvent('quorvo:deliveries-changed')
  neighbours.gas?.openOrders(order.id)
  const known = `${order.number} já estava salvo`
  if (left.length) return `${known}. O resto ficou no carrinho: ${left.map(({ name }) => name).join(', ')}.`
  if (missing.length) return `${known}, também com ${missing.map(({ name }) => name).join(', ')}. Confira o pedido.`
  return Math.abs(toCents(total) - order.total_cents) > 2 ? `${known} com outro valor. Confira o pedido.` : ''
}

/** Whether a payment was refused because its cart waits as an order already. The till then shows that one instead. */
export async function foundWaitingOrder(failure: unknown): Promise<boolean> {
  const { orderId: id } = failure as UiError
  if (!id || !pos().checkoutOpen) return false
  const sale = buildSalePayload()
  const order = await rendererApi.invoke('gas:detail', { id }).catch(() => null)
  if (!order || pos().activeTabId !== sale.tabId) return false
  notify(handOver(order, sale, order.total_cents / 100) || asItStands(order), 'warning', 9000)
  return true
}

const asItStands = ({ number, sale_id }: DeliveryOrderDetail): string =>
  `${number} já estava salvo e ${sale_id ? 'já foi pago' : 'aguarda pagamento'}. Nada foi cobrado agora.`
