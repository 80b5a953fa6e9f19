import { idOf } from '../../../../common/fields'
import { normalizeSaleDraft } from '../../../pos/drafts'
import { isPaying } from '../../../pos/payments/paying'
import { keepRequestId } from '../../../pos/request-ids'
import { pos, setPos } from '../../../pos/state'
import { applySaleDraft, currentTabs, saveSaleTabs } from '../../../pos/tabs'
import type { LoadedSource, ParkedCharge } from '../../../pos/types'

/**
 * Puts a sale that was left waiting on the screen again, as it was then: what was changed in its tab since does not count,
 * because the customer was told the sum of that moment. While another sale is being paid there, it waits in its tab.
 * False when that tab is gone.
 */
export function bringSaleBack({ tabId, context }: Pick<ParkedCharge, 'tabId' | 'context'>): boolean {
  const tabs = currentTabs()
  const tab = tabs.find(({ id }) => id === tabId)
  if (!tab) return false
  const tableId = context.operationTableId
  const draft = normalizeSaleDraft({
    ...tab.draft,
    cart: Array.isArray(context.cart) ? context.cart : tab.draft.cart,
    discount: context.discount,
    manualDiscount: context.manualDiscount,
    discountAuthorizationToken: context.discountAuthorizationToken,
    surchargeMode: context.surchargeMode,
    surchargeValue: context.surchargeValue,
    surchargeCategory: context.surchargeCategory,
    surchargeLabel: context.surchargeLabel,
    customer: context.customer ?? tab.draft.customer,
    documentType: context.documentType,
    fiscalChoiceConfirmed: context.fiscalChoiceConfirmed,
    cpfRequested: context.cpfRequested,
    fulfillmentType: tableId ? 'table' : context.fulfillmentType,
    collectionMode: context.collectionMode,
    deliveryDriverId: context.deliveryDriverId,
    vendorId: context.vendorId,
    tableId,
    tableName: context.operationTableName,
    // What was brought since is not known to these lines, or the bill would be stored without it.
    tableKnownItemIds: context.cart.flatMap(line => idOf(line.table_item_id) || []),
    kitchenSent: context.kitchenSent,
    preparationTicketId: context.preparationTicketId,
  })
  const source = context.checkoutSource && ({ ...context.checkoutSource } as LoadedSource)
  keepRequestId(tabId, context.requestId)
  if (tabId !== pos().activeTabId && isPaying()) {
    setPos({ tabs: tabs.map(known => (known === tab ? { ...tab, draft, source } : known)) })
    saveSaleTabs()
    return true
  }
  setPos({ tabs, activeTabId: tabId })
  applySaleDraft(draft)
  setPos({
    source,
    returnableDepositMode: context.returnableDepositMode,
    creditFiscalChoice: context.creditFiscalChoice492,
    preparationAfterPayment: context.preparationAfterPayment,
  })
  saveSaleTabs()
  return true
}
