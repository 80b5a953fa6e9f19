import { type Fields, idOf, textOf } from '../../../../common/fields'
import { closeCheckout } from '../../../../ui/checkout/sale/receiving'
import { isKitchenEnabled } from '../../../../ui/checkout/sale/service-mode'
import { checkoutCustomer543 } from '../../../../ui/fiscal/sale/customer'
import { createSaleTab, emptyCheckoutCustomer, MAX_SALE_TABS } from '../../../../ui/pos/drafts'
import { isPaying, isWorking } from '../../../../ui/pos/payments/paying'
import { pos, updateDraft } from '../../../../ui/pos/state'
import { currentTabs, isEmptyTab, showSaleTab } from '../../../../ui/pos/tabs'
import { closeWindow } from '../../../../ui/pos/windows'
import { notify } from '../../../../ui/shell/kit/notices/notify'

/** Begins a delivery beside the sales that are open, for this customer or for one who is still to be chosen. */
export function openDeliverySale(customer?: Fields): void {
  const wait = 'Aguarde o caixa terminar a operação para abrir a entrega.'
  const here = pos().doorMethods !== null
  if (!here || isWorking() || isPaying() || pos().lookups > 0) return void notify(wait, 'warning')
  if (pos().checkoutOpen) closeCheckout()
  if (pos().checkoutOpen) return

  const tabs = currentTabs()
  const free = tabs.find(tab => isEmptyTab(tab) && !idOf(tab.draft.customer.id) && !textOf(tab.draft.customer.name))
  if (!free && tabs.length >= MAX_SALE_TABS)
    return void notify(`Há ${tabs.length} atendimentos preservados. Finalize um para abrir a entrega.`, 'warning')
  const tab = free ?? createSaleTab(tabs.length + 1)
  closeWindow()
  showSaleTab(free ? tabs : [...tabs, tab], tab.id)
  updateDraft({
    customer: customer ? checkoutCustomer543(customer) : emptyCheckoutCustomer,
    fulfillmentType: 'delivery',
    // Beside a kitchen the payment asks, for there the order has to reach it.
    collectionMode: isKitchenEnabled() ? 'now' : 'later',
  })
  notify('Entrega aberta no frente de caixa. Adicione os produtos e confira o cliente e o pagamento.')
}
