import { numberOf, textOf } from '../../../common/fields'
import { ask } from '../../pos/ask'
import { checkoutFigures } from '../../pos/figures'
import { resetSaleTab } from '../../pos/reset-tab'
import { pos, setPos } from '../../pos/state'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { neighbours } from './neighbours'
import { buildSalePayload, deliveryRecord } from './payload'
import { receiptPrintMode } from './print-choice'
import { clearedCheckout } from './receiving'

/** Address, customer and time, before anything is charged or stored. Fails with what is missing. */
export const validateDelivery = (): Promise<unknown> => ask('gas:checkoutValidate', deliveryRecord(pos().draft))

/** The customer pays at the door: the order is stored, and becomes a sale when the money is there. */
export async function savePendingDelivery(): Promise<void> {
  const sale = buildSalePayload()
  const { checkoutTotal, petPlanCredit } = checkoutFigures(pos())
  const { customer } = sale
  const order = await ask<{ id: number; number: string }>('gas:checkoutSave', {
    ...deliveryRecord(sale),
    requestId: sale.requestId,
    paymentTiming: 'delivery',
    methodCode: textOf(customer.deliveryMethod524) || 'cash',
    changeFor: numberOf(customer.deliveryChangeFor524),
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
    },
  })
  setPos(clearedCheckout)
  resetSaleTab(sale.tabId)
  firePageEvent('quorvo:deliveries-changed')
  neighbours.gas?.openOrders(order.id)
  notify(`${order.number} salvo como pendente. Confirme o recebimento quando o cliente pagar.`)
  if (receiptPrintMode() !== 'always') return
  await ask('gas:print', { id: order.id, copy: 'driver' }).catch(failure =>
    notify(`Pedido salvo. Não imprimiu: ${errorMessage(failure, 'confira a impressora')}`, 'error'),
  )
}
