import { createSaleTab, MAX_SALE_TABS } from '../../../pos/drafts'
import { currentTabs, isEmptyTab, showSaleTab } from '../../../pos/tabs'

/** Brings the document's own tab to the front: the one that it was loaded into before, or a new one. */
export function openSourceDocumentTab(sourceKey: string, label: string): void {
  const tabs = currentTabs()
  const known = tabs.find(tab => tab.sourceKey === sourceKey)
  const number = Math.max(0, ...tabs.map(tab => tab.number)) + 1
  const opened = known ?? { ...createSaleTab(number), sourceKey, sourceLabel: label, label }
  const free = known || tabs.length < MAX_SALE_TABS ? undefined : tabs.find(isEmptyTab)
  if (!known && !free && tabs.length >= MAX_SALE_TABS)
    throw new Error(
      `Os ${MAX_SALE_TABS} atendimentos estão ocupados. Finalize ou minimize uma venda antes de abrir ${label}. Nenhuma aba foi removida.`,
    )
  const others = known ? tabs : free ? tabs.map(tab => (tab === free ? opened : tab)) : [...tabs, opened]
  showSaleTab(others, opened.id)
}
