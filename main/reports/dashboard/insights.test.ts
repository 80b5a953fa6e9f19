/*
 * Checks the insights on a till that stands at 31 March 2026, first without sales and then with
 * five that differ in day, hour, status and kind. The helper writes sales straight into the
 * database, so no selling rule gets in the way.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { saleItems, sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'
import { openTill } from '../../sale/sale-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ at: '2026-03-31T15:00:00Z', login: ritaPin })
})
afterEach(() => shop.close())

let number = 0
/**
 * The last argument overrides any column.
 */
function sold(day: string, time: string, description: string, total: number, sale: Partial<RowOf<typeof sales>> = {}) {
  const row = { number: String(++number), payment_method: 'cash', created_at: '', subtotal: total, total }
  const sale_id = insertRow(shop.db, sales, { ...row, business_date: day, business_time: time, ...sale })
  insertRow(shop.db, saleItems, { sale_id, description, quantity: 2, unit_price: total / 2, cost: 1, total })
}

test('the last 30 days tell what sells and when', async () => {
  expect(await shop.invoke('performance:insights')).toMatchObject({ top: [], peak: {}, insights: [] })
  // A surcharge of 10% is taken out of the goods' revenue, 110 / 1.1 = 100, but stays in the
  // hour's 110.
  sold('2026-03-01', '09:15:00', 'Café', 110, { surcharge_percent: 10 })
  sold('2026-03-31', '', 'Pão', 40, { created_at: '2026-03-31T18:00:00.000Z' })
  sold('2026-03-30', '18:59:00', 'Pão', 5, { status: 'credit_receivable' })
  // One day before the span, which opens on 1 March.
  sold('2026-02-28', '18:00:00', 'Leite', 900)
  sold('2026-03-30', '10:00:00', 'Leite', 50, { sale_type: 'credit_receipt', sale_origin: 'credit_receipt' })

  const { top, peak, sales, insights } = await shop.invoke('performance:insights')
  expect(top.map(({ name, quantity, revenue }) => [name, quantity, revenue])).toEqual([
    ['Café', 2, 100],
    ['Pão', 2, 40],
  ])
  // Three hours have one sale each, so the higher revenue decides.
  expect(peak).toEqual({ hour: '09', sales: 1, revenue: 110 })
  // The receipt of a debt counts here, though not in `top`: 110 + 40 + 50 = 200.
  expect(sales).toEqual({ count: 3, revenue: 200, averageTicket: 200 / 3 })
  expect(insights.map(({ title, text }) => `${title}: ${text.replaceAll('\u00a0', ' ')}`)).toEqual([
    'Café lidera as vendas: 2 unidade(s) vendidas nos últimos 30 dias, gerando R$ 100,00.',
    'Pico de vendas por volta das 09h: Concentre operadores, reposição e ações promocionais perto deste horário.',
  ])
})
