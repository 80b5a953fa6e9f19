/*
 * Checks how the dashboard summary joins this register's own figures with what the cloud tells of
 * the others. The shop registers as the company's host, as only a host asks the cloud. The first
 * test lets an answer arrive and then closes the cloud; the second writes the answer into the
 * cache itself and looks at the rankings.
 */
import { hostname } from 'node:os'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FullDashboard } from '../../../common/reports/dashboard'
import { ritaPin, type Shop } from '../../../tests/shop'
import { businessDate } from '../../frame/clock'
import { writeFastRemoteCache } from '../../frame/remote/fast-remote-cache'
import { sell } from '../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { registerCurrentAccountDevice } from '../../sync/device/registration'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true, login: ritaPin, at: Date.now() })
  await registerCurrentAccountDevice({ expectInitialHost: true })
})
afterEach(() => shop.close())

const summary = async (period = 'today') => (await shop.invoke('dashboard:summary', { period })) as FullDashboard
const figures = async () => {
  const { revenue, saleCount, profit, management } = await summary()
  return { revenue, saleCount, profit, open: management.openCashRows.map(row => [row.operator_name, row.sales_total]) }
}
/** The cloud's next answer is there. */
const told = (count: number) =>
  vi.waitFor(() => expect(shop.pushes.filter(({ channel }) => channel === 'fast-remote:updated')).toHaveLength(count))

test('without a network own sales go on counting, and the other register keeps what it last told', async () => {
  const { devices, cashSessions } = shop.cloud.state.companies[0]!
  const presence = { cashOpen: true, cashSessionId: '7', operatorName: 'Bia', todaySalesTotal: 300, todaySalesCount: 3 }
  // The second device takes this computer's own name, so that only the id tells which one is here.
  devices.push({ ...devices[0]!, id: 'caixa-2', name: hostname(), presence })
  cashSessions.clear()
  const rice = stockProduct({ price: 20, cost: 5 })
  const sellRice = () => sell(shop, { items: [{ id: rice, quantity: 1 }] }, 20)
  await sellRice()

  const own = { revenue: 20, saleCount: 1, profit: 15, open: [['Juliana', 20]] }
  // This summary sets off the request, but with no answer kept yet the own figures stand alone.
  expect(await figures()).toEqual(own)
  await told(1)
  // Whoever stands at the till by now hears that there are figures, and none of them.
  expect(shop.pushes.at(-1)?.payload).toMatchObject({ value: null })
  // Nobody has sent the cloud any sale yet, so it knows of no profit.
  const both = {
    ...own,
    revenue: 320,
    saleCount: 4,
    open: [
      ['Juliana', 20],
      ['Bia', 300],
    ],
  }
  expect(await figures()).toEqual(both)

  await shop.cloud.close()
  await sellRice()
  // Own sales are now 2 x 20 = 40, beside the 300 from the kept answer.
  expect(await figures()).toEqual({
    revenue: 340,
    saleCount: 5,
    profit: 30,
    open: [
      ['Juliana', 40],
      ['Bia', 300],
    ],
  })
  const answers = () =>
    shop.db.prepare("SELECT count(*) FROM settings WHERE key LIKE 'fast_remote_dash%'").pluck().get()
  // The summaries so far all asked under the same name, and its answer takes two rows in settings.
  expect(answers()).toBe(2)
  // Old answers go when a new day is first asked for. The limit is strict: after exactly seven
  // days they would still be kept.
  shop.clock.advance(8 * 86_400_000)
  expect(await figures()).toMatchObject({ revenue: 0, saleCount: 0 })
  // With the cloud closed no new answer is stored either, so nothing is left.
  expect(answers()).toBe(0)
})

test('what the cloud tells of a period ranks all registers, this one with what it knows itself', async () => {
  const { id } = shop.cloud.state.companies[0]!.devices[0]!
  // The parameter sold is in reais, the cloud's fields in cents: 50 gives 5000, with 2000 of
  // profit.
  const device = (device_id: string, sold: number, more = {}) => ({
    device_id,
    computer_name: hostname(),
    operator_name: 'Bia',
    period_cash_sessions: 1,
    period_sale_count: 2,
    period_gross_cents: 100 * sold,
    period_profit_cents: 40 * sold,
    today_gross_cents: 100 * sold,
    today_sale_count: 2,
    ...more,
  })
  const dashboard = {
    devices: [device(id, 1), device('b', 50), device('c', 70, { operator_name: '', register_code: '03' })],
    todayGrossCents: 12_100,
    todayProfitCents: 4840,
    openCashCount: 0,
    onlineCount: 2,
  }
  const today = businessDate()
  // The name must be the one askCompany builds: first day, last day and number of days, here 1.
  writeFastRemoteCache(`dashboard_operations_${today}_${today}_1`, { ok: true, dashboard })
  const lamp = stockProduct({ price: 60, cost: 10 })
  await sell(shop, { items: [{ id: lamp, quantity: 1 }] }, 60)
  // Of the others the cloud tells what came in, so a sale on credit counts nowhere in the company's ranking.
  await sell(shop, { items: [{ id: lamp, quantity: 1 }] }, 60)
  shop.db.exec("UPDATE sales SET status = 'credit_receivable' WHERE id = (SELECT max(id) FROM sales)")

  const { management, ...top } = await summary()
  // The told share of this register gives way to its own: 121 - 1 + 60 = 180 in revenue, 48.40 -
  // 0.40 + 50 = 98 in profit, and 6 - 2 + 1 = 5 sales.
  expect(top).toMatchObject({ revenue: 180, saleCount: 5, profit: 98 })
  // The cloud told of 0 open registers; the one open here, which it did not know of, makes 1.
  expect(management).toMatchObject({ openCashCount: 1, company: { onlineComputers: 2, totalComputers: 3 } })
  const { cashRanking, operatorRanking } = management.analytics
  expect(cashRanking.map(row => [row.rank, row.cash_name, row.revenue, row.is_current])).toEqual([
    [1, 'Caixa 03', 70, false],
    [2, expect.stringContaining('Caixa'), 60, true],
    [3, `Caixa ${hostname()}`, 50, false],
  ])
  // The cloud names Bia at this register too, but its 60 go to Dona Rita, who sold here.
  expect(operatorRanking.map(row => [row.rank, row.operator_name, row.revenue])).toEqual([
    [1, 'Sem operador', 70],
    [2, 'Dona Rita', 60],
    [3, 'Bia', 50],
  ])
})
