import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SalePayload } from '../../../common/selling/sale'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { createSaleTab } from '../drafts'
import { checkoutFigures } from '../figures'
import { lineText } from '../measures'
import { answer } from '../questions/answer'
import { pos, setPos } from '../state'
import { storedLine } from '../stored-line'
import { applySaleDraft } from '../tabs'
import { setCartQuantity, stepCartQuantity } from './edit-lines'
import { handleProductScan } from './scan'

vi.mock('../focus-search', () => ({ searchFieldId: '', searchField: () => ({ value: '' }), focusSearch() {} }))

let shop: Shop
const now = '2026-07-31T12:00:00.000Z'

/** Feed by the sack and by the kilo, in packets of 5 kg and of half a kilo; the same of rice, whose packet is a variant. */
beforeEach(async () => {
  shop = await openShop({ login: julianaPin, at: now })
  await shop.invoke('cash:open', { openingAmount: 50 })
  vi.stubGlobal('window', { quorvo: { invoke: shop.invoke, on: () => () => {} } })
  const tab = createSaleTab(1)
  setPos({ tabs: [tab], activeTabId: tab.id, cashSession: { id: 1 }, lookups: 0, allowNegativeStock: true })
  applySaleDraft(tab.draft)

  const portions = [
    { id: 'five', label: 'Pacote 5 kg', quantity: 5, unit: 'KG', price: 55, barcode: '7005' },
    { id: 'half', label: 'Pacote 500 g', quantity: 0.5, unit: 'KG', price: 7, barcode: '7006' },
  ]
  const insert =
    shop.db.prepare(`INSERT INTO products (name, barcode, unit, package_unit, package_quantity, sale_package_unit,
      fraction_sale_enabled, price, sale_unit_price, sale_package_price, sale_package_barcode, fraction_options_json, stock,
      cost, created_at, updated_at)
    VALUES (?, ?, 'KG', 'KG', 15, 'SC', 1, 12, 12, 150, ?, ?, 500, 8, '${now}', '${now}')`)
  insert.run('Ração', '7000', '7015', JSON.stringify(portions))
  const rice = insert.run('Arroz', '8000', '8015', '[]').lastInsertRowid
  // From six kilos on.
  shop.db.exec('UPDATE products SET quantity_price_enabled = 1, quantity_price_min = 6, quantity_price_value = 11')
  shop.db.exec(`INSERT INTO product_variants (product_id, name, barcode, price, created_at, updated_at)
    VALUES (${rice}, 'Pacote 5 kg', '8005', 30, '${now}', '${now}')`)
})
afterEach(async () => {
  vi.unstubAllGlobals()
  await shop.close()
})

const cart = () => pos().draft.cart.map(line => [lineText(line), line.price])
const stock = (name: string) => shop.db.prepare('SELECT stock FROM products WHERE name = ?').pluck().get(name)

test('packets and sacks are counted, loose kilos are weighed, and the sale says the same', async () => {
  for (const code of ['7005', '2*7005', '7006', '3*7015', '6*8005']) await handleProductScan(code, true)
  expect(pos().question).toBeNull()
  await handleProductScan('2*7000', true)
  answer(pos().question!, {}, undefined, { fractionMode: 'unit' })
  expect(pos().question?.kind).toBe('weight')
  answer(pos().question!, {}, 0.25)
  expect(cart()).toEqual([
    ['3 × Ração • Pacote 5 kg', 55],
    ['1 × Ração • Pacote 500 g', 7],
    ['3 SC Ração', 150],
    ['6 × Arroz • Pacote 5 kg', 30],
    ['250 g Ração', 12],
  ])

  const { line_key } = pos().draft.cart[0]!
  stepCartQuantity(line_key, -1)
  expect(setCartQuantity(line_key, '4')).toBe(4)
  // As a page that was closed meanwhile opens it again.
  applySaleDraft({ ...pos().draft, cart: pos().draft.cart.map(storedLine) })

  const total = checkoutFigures(pos()).checkoutTotal
  expect(total).toBe(220 + 7 + 450 + 180 + 3)
  const payments = [{ methodCode: 'cash', amount: total }]
  const { id: saleId } = (await shop.invoke('sales:create', {
    items: pos().draft.cart,
    displayedCheckoutTotal: total,
    payments,
  } as SalePayload)) as { id: number }
  const { items } = await shop.invoke('sales:detail', { saleId })
  expect(items.map(item => [item.quantity, item.unit, item.description, item.unit_price])).toEqual([
    [4, 'UN', 'Ração • Pacote 5 kg', 55],
    [1, 'UN', 'Ração • Pacote 500 g', 7],
    [3, 'SC', 'Ração', 150],
    [6, 'UN', 'Arroz • Pacote 5 kg', 30],
    [0.25, 'KG', 'Ração', 12],
  ])
  expect([stock('Ração'), stock('Arroz')]).toEqual([500 - 20 - 0.5 - 45 - 0.25, 470])
})
