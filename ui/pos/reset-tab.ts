import { createSaleTab, emptySaleDraft, normalizeSaleTabs } from './drafts'
import { focusSearch } from './focus-search'
import { forgetPrintChoice } from './print-choices'
import { forgetRequestId } from './request-ids'
import { pos, setPos } from './state'
import { applySaleDraft, currentTabs, saveSaleTabs } from './tabs'

const posRoutes: Record<string, string> = { autoparts: '#/pdv-autopecas', petshop: '#/pdv-petshop' }

/** The till's address without the document that it was opened with. */
function forgetAddress(): void {
  const route = posRoutes[pos().businessProfile] ?? '#/pdv'
  const { hash } = location
  if (hash.startsWith('#/pdv') && hash !== route) location.hash = route
}

/**
 * Empties a tab whose sale is done: what it sells next is another one, even where the storing of this one was never
 * confirmed. A sale that was finished behind another tab takes its tab with it, as long as one remains.
 */
export function resetSaleTab(tabId = pos().activeTabId, { removeInactive = false } = {}): void {
  forgetRequestId(tabId)
  forgetPrintChoice(tabId)
  const { activeTabId } = pos()
  const tabs = currentTabs()
  const tableId = tabs.find(({ id }) => id === tabId)?.draft.tableId
  const others = tabs.filter(({ id, draft }) => id === tabId || !tableId || draft.tableId !== tableId)
  const removed = removeInactive && tabId !== activeTabId && others.length > 1
  const left = removed
    ? others.filter(({ id }) => id !== tabId)
    : others.map(tab =>
        tab.id === tabId
          ? { ...tab, draft: emptySaleDraft(), sourceKey: '', sourceLabel: undefined, source: null }
          : tab,
      )
  const numbered = normalizeSaleTabs(left.length ? left : [createSaleTab(1)])
  const active = numbered.find(({ id }) => id === activeTabId) ?? numbered[0]!
  setPos({ tabs: numbered, activeTabId: active.id })
  if (tabId === activeTabId || active.id !== activeTabId) {
    applySaleDraft(active.draft, active.source)
    forgetAddress()
    focusSearch()
  }
  saveSaleTabs()
}
