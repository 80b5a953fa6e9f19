import { afterEach, expect, test, vi } from 'vitest'
import type { SalePayload } from '../../../common/selling/sale'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { addToCart } from '../cart/add-to-cart'
import { setGrid } from '../cart/product-grid'
import { createSaleTab } from '../drafts'
import { posProduct } from '../products'
import { pos, setPos } from '../state'
import { applySaleDraft } from '../tabs'
import { followPriceDate } from './price-clock'

vi.mock('../focus-search', () => ({ searchFieldId: '', searchField: () => null, focusSearch() {} }))

let shop: Shop
afterEach(() => shop.close())

test('promotions that end and begin at midnight reach grid and cart, at once and with the shop’s clock', async () => {
  // Five to midnight in São Paulo.
  shop = await openShop({ login: julianaPin, at: '2026-08-01T02:55:00Z' })
  await shop.invoke('cash:open', { openingAmount: 0 })
  const asked: string[] = []
  const invoke = (channel: string, payload: unknown) => {
    asked.push(channel)
    return shop.invoke(channel as 'products:get', payload as { id: number })
  }
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  const stock = (name: string, start: string, end: string) =>
    shop.db
      .prepare(
        `INSERT INTO products (name, price, stock, promotion_enabled, promotion_price, promotion_start, promotion_end, created_at, updated_at)
         VALUES (?, 10, 9, 1, 8, ?, ?, '', '')`,
      )
      .run(name, start, end)
  stock('Café', '', '2026-07-31')
  stock('Suco', '2026-08-01', '')
  const tab = createSaleTab(1)
  setPos({ tabs: [tab], activeTabId: tab.id, cashSession: { id: 1 }, lookups: 0, products: [] })
  applySaleDraft(tab.draft)
  const { rows } = await shop.invoke('pos:products-page', { page: 1, pageSize: 6 })
  setGrid({ rows: rows.map(posProduct) })
  for (const row of pos().grid.rows) addToCart(row)
  const prices = () => [pos().grid.rows, pos().draft.cart].map(list => list.map(({ price }) => price))

  await followPriceDate()
  expect(prices()).toEqual([
    [8, 10],
    [8, 10],
  ])
  expect(asked).toEqual([])
  shop.clock.set('2026-08-01T03:00:01Z')
  await followPriceDate()
  await followPriceDate()
  expect(prices()).toEqual([
    [10, 8],
    [10, 8],
  ])
  expect(asked).toEqual(['products:get', 'products:get'])

  // Whoever may not change prices sells at them.
  const sale = { items: pos().draft.cart, payments: [{ methodCode: 'cash', amount: 18 }] } as SalePayload
  expect(await shop.invoke('sales:create', sale)).toMatchObject({ total: 18 })
})
