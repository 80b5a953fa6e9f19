import { afterEach, expect, test, vi } from 'vitest'
import type { CartLine, SalePayload, SaleResult } from '../../../common/selling/sale'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { createSaleTab } from '../drafts'
import { pos, setPos } from '../state'
import { clearSoldTabs } from './restore-tabs'

const told = vi.hoisted(() => vi.fn())
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told }))

let shop: Shop
afterEach(() => shop.close())

test('what was stored before the program ended leaves its tab, and nothing else does', async () => {
  shop = await openShop({ login: julianaPin, at: '2026-07-31T12:00:00Z' })
  await shop.invoke('cash:open', { openingAmount: 0 })
  const { lastInsertRowid } = shop.db
    .prepare("INSERT INTO products (name, price, stock, created_at, updated_at) VALUES ('Pão', 10, 9, '', '')")
    .run()
  const bread = { id: Number(lastInsertRowid), line_key: 'pao', name: 'Pão', price: 10, quantity: 1 } as CartLine
  const invoke = (channel: string, payload: unknown) => shop.invoke(channel as 'sales:create', payload as SalePayload)
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null, activeElement: null })
  vi.stubGlobal('location', { hash: '' })
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })
  const sell = (tab: string) => {
    const requestId = `pos-${shop.login(julianaPin).id}-${tab}-0f`
    return shop.invoke('sales:create', {
      requestId,
      items: [bread],
      payments: [{ methodCode: 'cash', amount: 10 }],
    }) as Promise<SaleResult>
  }

  await sell('begun-anew')
  shop.clock.advance(1000)
  const tabs = ['sold', 'begun-anew', 'never', 'cancelled', 'sol'].map((id, index) => {
    const tab = { ...createSaleTab(index + 1), id }
    return { ...tab, draft: { ...tab.draft, cart: [bread] } }
  })
  shop.clock.advance(1000)
  const { number } = await sell('sold')
  const { id } = await sell('cancelled')
  shop.db.prepare("UPDATE sales SET status = 'cancelled' WHERE id = ?").run(id)
  setPos({ tabs, activeTabId: 'sold', draft: tabs[0]!.draft })

  // Another operator has tabs of their own.
  shop.login(ritaPin)
  await clearSoldTabs()
  expect(told).not.toHaveBeenCalled()
  shop.login(julianaPin)
  await clearSoldTabs()
  expect(
    pos()
      .tabs.filter(({ draft }) => !draft.cart.length)
      .map(tab => tab.id),
  ).toEqual(['sold'])
  expect(pos().draft.cart).toEqual([])
  expect(told.mock.calls).toEqual([[`Venda ${number} já estava gravada.`, 'warning']])
})
