import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CartLine } from '../../common/selling/sale'
import { createSaleTab } from './drafts'
import { forgetRequestId, requestIdOf } from './request-ids'
import { pos, setCart, setPos } from './state'
import { cancelComanda, openNewSaleTab, openStoredTabs, saveSaleTabs, switchSaleTab } from './tabs'
import type { ParkedCharge } from './types'

const stored = new Map<string, string>()
beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  })
  setPos({ busy: false, parkedCharges: [], operator: null })
  openStoredTabs()
})
afterEach(() => vi.unstubAllGlobals())

const bread = { id: 1, line_key: '1', name: 'Pão', quantity: 1, price: 1 } as CartLine
const carts = () => pos().tabs.map(tab => (tab.id === pos().activeTabId ? pos().draft : tab.draft).cart.length)

test('each sale waits in its tab as it was left, also over a crash of the page', () => {
  const first = pos().activeTabId
  setCart([bread])
  openNewSaleTab()
  setCart([bread, { ...bread, line_key: '2' }])
  setPos({ checkoutOpen: true })
  switchSaleTab(first)
  expect([carts(), pos().draft.cart, pos().checkoutOpen]).toEqual([[1, 2], [bread], false])
  setCart([bread, bread, bread])
  saveSaleTabs()

  setPos({ tabs: [createSaleTab(1)], activeTabId: '' })
  openStoredTabs()
  expect([carts(), pos().activeTabId]).toEqual([[3, 2], first])
})

test('while a sale is stored no tab moves; the last one leaves an empty one', async () => {
  setCart([bread])
  const { activeTabId } = pos()
  setPos({ busy: true })
  openNewSaleTab()
  await cancelComanda(activeTabId)
  expect(carts()).toEqual([1])
  setPos({ busy: false })
  await cancelComanda(activeTabId)
  expect(carts()).toEqual([0])
})

test('at the limit only an empty tab is used again, never one that waits for a payment', () => {
  const tabs = Array.from({ length: 64 }, (_, index) => createSaleTab(index + 1))
  for (const [index, tab] of tabs.entries()) tab.id = `t${index}`
  for (const tab of tabs.slice(0, 62)) tab.draft.cart = [bread]
  setPos({ tabs, activeTabId: 't0', draft: tabs[0]!.draft, parkedCharges: [{ id: 'p', tabId: 't62' } as ParkedCharge] })
  openNewSaleTab()
  expect([pos().activeTabId, pos().tabs.length]).toEqual(['t63', 64])
  setCart([bread])
  openNewSaleTab()
  expect(pos().activeTabId).toBe('t63')
})

test('a sale keeps its request id until it was stored', () => {
  const id = requestIdOf('a')
  expect(id).toMatch(/^pos-operador-a-.{20,}/)
  expect([requestIdOf('a'), requestIdOf('b') === id]).toEqual([id, false])
  forgetRequestId('a')
  expect(requestIdOf('a')).not.toBe(id)
})
