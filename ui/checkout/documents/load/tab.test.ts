import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSaleTab } from '../../../pos/drafts'
import { pos, setPos } from '../../../pos/state'
import { applySaleDraft } from '../../../pos/tabs'
import type { SaleTab } from '../../../pos/types'
import { openSourceDocumentTab } from './tab'

beforeEach(() => {
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })
  // The search gets the focus a moment later.
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function begin(...tabs: SaleTab[]) {
  setPos({ tabs, activeTabId: tabs[0]!.id })
  applySaleDraft(tabs[0]!.draft)
}
const keys = () => pos().tabs.map(({ sourceKey }) => sourceKey)

test('orders that are charged one after the other leave no row of empty tabs', () => {
  const chosen = createSaleTab(1)
  chosen.draft.customer.name = 'Ana'
  begin(chosen, createSaleTab(2))
  openSourceDocumentTab('online:1', 'Pedido 1')
  expect(keys()).toEqual(['', 'online:1'])
  openSourceDocumentTab('online:2', 'Pedido 2')
  openSourceDocumentTab('online:1', 'Pedido 1')
  expect(keys()).toEqual(['', 'online:1', 'online:2'])
})

test.each([
  ['a CPF', (tab: SaleTab) => Object.assign(tab.draft.customer, { document: '52998224725' })],
  ['a car', (tab: SaleTab) => Object.assign(tab.draft, { vehicleContext: { plate: 'RST4E27' } })],
])('a sale that began with %s stays beside an order', (_, touch) => {
  const begun = createSaleTab(1)
  touch(begun)
  begin(begun)
  openSourceDocumentTab('online:1', 'Pedido 1')
  expect(keys()).toEqual(['', 'online:1'])
})
