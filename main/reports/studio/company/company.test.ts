/*
 * Runs the overview channel against a till with one sale of its own and a cloud whose sales and
 * answers each test arranges. The tests follow the figures from the cloud's answer through the
 * merge with local sales, and cover its failure, filters and a change of operator during the wait.
 * The shop is opened anew before each test, so sales put into its cloud don't carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { StudioRequest } from '../../../../common/reports/studio'
import { julianaPin, ritaPin, type Shop } from '../../../../tests/shop'
import { deviceFingerprint, setSetting } from '../../../frame/settings'
import { sell } from '../../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../../sale/sale-fixtures'

const route = '/api/sync/company-sales'

let shop: Shop
// The cloud knows this computer as `here`, while its own reports use the fingerprint. Both ids
// must be recognised as one register, or its sales would count twice.
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  setSetting('cloud_device_id', 'here')
  const [company] = shop.cloud.state.companies
  const device = { appVersion: '', presence: {}, seenAt: '', bootstrapRequired: false, fiscalMode: null }
  company!.devices.push({ ...device, id: 'here', fingerprint: deviceFingerprint(), name: 'Balcão', alias: '' })
  await sell(shop, { items: [{ id: stockProduct({ price: 10 }), quantity: 1 }] }, 10)
  shop.login(ritaPin)
})
afterEach(() => shop.close())

/**
 * The id is made of device and total, so a second sale with the same two replaces the first. Half
 * of the total is profit, on the day that `studio` asks for unless `more` says otherwise.
 */
function inCloud(deviceId: string, total: number, more: object = {}): void {
  const uuid = `${deviceId}-${total}`
  const figures = { total, grossTotal: total, profit: total / 2, businessDate: '2026-07-31', businessTime: '08:00:00' }
  const record = {
    syncUuid: uuid,
    status: 'completed',
    operatorName: 'Bia',
    computerName: 'Caixa 2',
    ...figures,
    ...more,
  }
  shop.cloud.state.companies[0]!.sales.set(uuid, { uuid, deviceId, record, taken: [] })
}

const today = { dateFrom: '2026-07-31', dateTo: '2026-07-31', ledgerRows: 500 }
const studio = (request: StudioRequest & { known?: string } = {}) =>
  shop.invoke('reports:studio-overview', { ...today, ...request })

test('before any sale has reached the cloud the figures are this computer’s, and say so', async () => {
  const overview = await studio()
  expect(overview).toMatchObject({
    cloudManaged: false,
    dataScopeLabel: 'Este caixa • modo local',
    summary: { sales: 1 },
  })
  expect(overview.cloudWarning).toBe(
    'O consolidado do Cloud ficou temporariamente indisponível: As vendas da empresa ainda não chegaram ao Cloud.',
  )
  // An answer without any summary is a failure too, even though the request itself succeeded.
  shop.cloud.when(route, { fields: { summary: null, report: null } })
  inCloud('till', 7)
  expect((await studio()).cloudWarning).toMatch(/não informou as vendas/)
  // A terminal doesn't ask the cloud, so its label lacks the words about local mode.
  setSetting('device_role', 'terminal')
  expect(await studio()).toMatchObject({ cloudManaged: false, dataScopeLabel: 'Este caixa' })
})

test.each([
  ['as a report', {}],
  ['as an older cloud has them', { report: undefined }],
])('the company’s figures, %s, with what was sold here by now', async (_, fields) => {
  // What the cloud has of this computer is from this morning.
  inCloud('here', 4)
  inCloud('till', 90)
  inCloud('till', 30, { businessDate: '2026-07-30' })
  shop.cloud.when(route, { fields })
  const overview = await studio({ includeExpenses: false, known: '' })
  expect(overview).toMatchObject({ cloudManaged: true, dataScopeLabel: 'Todos os caixas da empresa', cloudTotal: 2 })
  // The cloud's 94 loses the 4 it has of this computer and gains the 10 sold here: 100. Profit
  // goes the same way, 47 − 2 + 6 = 51. The 30 of the day before is only compared with.
  expect(overview.summary).toMatchObject({
    ...{ sales: 2, revenue: 100, saleProfit: 45 + 6, averageTicket: 50, marginPercent: 51 },
    ...{ previousRevenue: 30, previousSales: 1, saleCountChangePercent: 100 },
  })
  expect(overview.cashGroups.map(group => [group.id, group.revenue])).toEqual([
    ['till', 90],
    [deviceFingerprint(), 10],
  ])
  // People and days aren't told by register, so the old 4 can't be taken out of them: 90 + 4.
  expect(overview.operatorGroups).toMatchObject([{ name: 'Bia', revenue: 94 }])
  expect(overview.trend).toMatchObject([{ date: '2026-07-31', sales: 2, revenue: 94 }])
  expect(overview.cashOptions).toEqual([{ value: 'here', label: 'Balcão', cloud: true }])
  expect(overview.ledgerSummary.totalIn).toBe(10)

  // With the mark of the answer before, nothing but the time comes back; the time is added after
  // the comparison.
  const again = await studio({ includeExpenses: false, known: overview.mark })
  expect(again).toEqual({ unchanged: true, cloudUpdatedAt: expect.any(String) })
})

test('what the cloud’s days lack stays this computer’s', async () => {
  const taken = { type: 'withdrawal', paymentMethod: 'cash', note: 'Cofre', authorizationPin: ritaPin } as const
  shop.login(julianaPin)
  await shop.invoke('cash:movement', { ...taken, amount: 3 })
  // Juliana may move cash with Rita's PIN, but may not open the overview.
  shop.login(ritaPin)
  inCloud('till', 90, { businessDate: '2026-07-30' })
  const trend = async () => {
    const overview = await studio({ dateFrom: '2026-07-01' })
    return overview.trend.map(day => [day.date, day.revenue, day.withdrawals])
  }
  expect(await trend()).toEqual([
    ['2026-07-30', 90, 0],
    ['2026-07-31', 10, 3],
  ])
  // A long period comes by its months.
  shop.cloud.when(route, { fields: { report: undefined, series: [{ key: '2026-06', sold: 7 }] } })
  // The cloud's key is a month here, so this computer's days are gathered into months as well.
  expect(await trend()).toEqual([
    ['2026-06', 7, 0],
    ['2026-07', 10, 3],
  ])
})

test('filters go to the cloud by its own names, and hold here too', async () => {
  inCloud('here', 4)
  inCloud('till', 90)
  const overview = await studio({ cashDevices: ['here'], operatorNames: ['Juliana', 'Bia'] })
  expect(overview).toMatchObject({
    dataScopeLabel: '1 caixa(s) selecionado(s)',
    filters: { cashDevices: ['here'], scoped: true },
  })
  expect(overview.summary).toMatchObject({ revenue: 10, unallocatedCostsHidden: true })
  // The current period is asked for before the one it is compared with, so the first call found
  // carries these dates. One register goes out both as a list and alone; two operators go only as
  // a list.
  const { query } = shop.cloud.calls.find(call => call.route === route)!
  expect(query).toMatchObject({
    ...{ devices: '["here"]', device: 'here', operators: '["Juliana","Bia"]', pageSize: '100', dateFrom: '2026-07-31' },
  })
})

test('whoever comes to the till while the cloud thinks sees nothing', async () => {
  inCloud('till', 90)
  shop.cloud.when(route, { late: 200 })
  // Not awaited yet: Juliana must sign in while the answer is still on its way, so that the second
  // check is the one that refuses.
  const asked = studio()
  shop.login(julianaPin)
  await expect(asked).rejects.toThrow(
    'Somente administrador ou gerente pode abrir a central inteligente de relatórios.',
  )
})
