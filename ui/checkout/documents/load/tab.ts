import { createSaleTab, MAX_SALE_TABS } from '../../../pos/drafts'
import { currentTabs, isEmptyTab, showSaleTab } from '../../../pos/tabs'
import type { SaleTab } from '../../../pos/types'

/** Nobody has begun a sale in it: not with a customer, a CPF or an address, nor with the car that parts are for. */
function isUntouched(tab: SaleTab): boolean {
  const { customer, vehicleContext } = tab.draft
  const { name, document, phone, zipCode, address } = customer
  return isEmptyTab(tab) && !(name || document || phone || zipCode || address || vehicleContext)
}

/** Brings the document's own tab to the front: the one that it was loaded into before, one that nobody uses, or a new one. */
export function openSourceDocumentTab(sourceKey: string, label: string): void {
  const tabs = currentTabs()
  const known = tabs.find(tab => tab.sourceKey === sourceKey)
  const number = Math.max(0, ...tabs.map(tab => tab.number)) + 1
  const opened = known ?? { ...createSaleTab(number), sourceKey, sourceLabel: label, label }
  const free = known ? undefined : tabs.find(tabs.length < MAX_SALE_TABS ? isUntouched : isEmptyTab)
  if (!known && !free && tabs.length >= MAX_SALE_TABS)
    throw new Error(
      `Os ${MAX_SALE_TABS} atendimentos estão ocupados. Finalize ou minimize uma venda antes de abrir ${label}. Nenhuma aba foi removida.`,
    )
  const others = known ? tabs : free ? tabs.map(tab => (tab === free ? opened : tab)) : [...tabs, opened]
  showSaleTab(others, opened.id)
}
