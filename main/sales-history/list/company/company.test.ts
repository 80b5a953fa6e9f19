import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { onlineOrderInbox } from '../../../database/schema/storefront'
import { insertRow } from '../../../database/write-row'
import { setSetting } from '../../../frame/settings'
import { cash, openTill, stockProduct } from '../../../sale/sale-fixtures'
import type { SaleRow } from '../../../sale/store/store-sale'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin, cloud: true })
  // Records given the device id "host" therefore belong to this computer, and those of "till" or
  // "phone" to others.
  setSetting('cloud_device_id', 'host')
})
afterEach(async () => {
  await shop.close()
})

const ask = (query = {}) => shop.invoke('sales:recent', query)

/**
 * Counts the pushes from this one source; other changes in the shop push as well and must not end
 * the wait early.
 */
const news = () => shop.pushes.filter(({ payload }) => (payload as { source?: string }).source === refresh).length
const refresh = 'company-sales-refresh'

/** What the list shows once the cloud has answered with something new, and the screen asks again. */
async function refreshed(query = {}) {
  // Counted before asking, so that a push which arrives quickly is not missed. Since the wait is
  // for a further push, a test has to change the cloud before it calls this again.
  const told = news()
  shop.clock.advance(6000)
  await ask(query)
  await vi.waitFor(() => expect(news()).toBeGreaterThan(told))
  return ask(query)
}

async function sell(): Promise<SaleRow> {
  const cake = stockProduct({ stock: 10 })
  await shop.invoke('sales:create', { items: [{ id: cake, quantity: 1 }], payments: [cash(10)] })
  return shop.db.prepare('SELECT * FROM sales ORDER BY id DESC').get() as SaleRow
}

/** As a register sends it. */
function inCloud(uuid: string, deviceId: string, record: object) {
  // `record` comes last and so overrides the defaults. Storing a uuid a second time replaces the
  // earlier record.
  const sale = { syncUuid: uuid, status: 'completed', paymentStatus: 'approved', businessDate: '2026-07-31', ...record }
  shop.cloud.state.companies[0]!.sales.set(uuid, { uuid, deviceId, record: sale, taken: [] })
}

const lags = { cloudManaged: false, cloudRefreshing: true, localSnapshot526: true, total: 1 }

test('the company’s sales are shown as soon as the cloud knows those of this computer', async () => {
  const own = await sell()
  inCloud('other', 'till', { total: 7 })
  // Both sides count one sale, but the cloud has 7 sold against 10 here, so its list would hide a
  // sale.
  const late = await refreshed()
  expect(late).toMatchObject(lags)
  expect(late.consistencyMessage).toMatch(/^Vendas deste computador atualizadas/)

  const figures = { total: 10, profit: own.net_profit, createdAt: own.created_at, businessTime: own.business_time }
  // The name differs on purpose: the row is expected with the empty name stored here, not with the
  // cloud's copy.
  inCloud(own.sync_uuid!, 'host', { ...figures, customerName: 'Como estava' })
  inCloud('other', 'till', { total: 7, profit: 3, businessTime: '08:00:00', businessDate: '2026-07-30' })
  const company = await refreshed()
  expect(company).toMatchObject({
    ...{ cloudManaged: true, cloudRefreshing: false, total: 2, summary: { count: 2, sold: 17 } },
    rows: [
      { id: own.id, customer_name: '', source_label: 'PDV', remote: false, access: { actionMode: 'local' } },
      { id: 'remote:other', remote: true, access: { canManage: true, actionMode: 'host_remote_command' } },
    ],
  })
  expect(company.facets.paymentMethods).not.toEqual([])

  // The other register's sale has no cash session, so one sale is left in this scope.
  inCloud(own.sync_uuid!, 'host', { ...figures, cashSessionLocalId: String(own.cash_session_id) })
  expect(await refreshed({ salesScope: 'current_cash' })).toMatchObject({ cloudManaged: true, total: 1 })

  // What changes here shows at once, whatever the cloud still says.
  shop.db.exec(`UPDATE sales SET total = 9 WHERE id = ${own.id}`)
  // The cloud's 10 sold still covers the 9 here, but the totals of the sale itself differ, 1000
  // cents against 900, and that is enough to go back to the local list.
  expect(await ask()).toMatchObject({ ...lags, summary: { sold: 9 } })
})

test('a debt that was brought along keeps nobody waiting for the cloud', async () => {
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '')")
  const debt = { customerId: 1, amount: 60, installments: 2, firstDueDate: '2026-09-10' }
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
  const { sync_uuid } = shop.db.prepare('SELECT * FROM sales').get() as SaleRow
  // The cloud says 0 where this computer lists the 60 owed. `agree` does not compare the totals of
  // an "imported_debt", or the list would wait for good.
  inCloud(sync_uuid!, 'host', { total: 0, status: 'imported_debt', paymentStatus: 'pending' })
  expect(await refreshed()).toMatchObject({ cloudManaged: true, rows: [{ total: 60 }] })
})

test('an order of the site is listed as this computer knows it', async () => {
  const order = { created_at: '2026-07-31 08:00:00', order_number: 'WEB-5', status: 'created', fulfillment: 'pickup' }
  const here = { ...order, remote_id: 5, total: 8, payment_label: 'Pagar na retirada', cached_at: '' }
  insertRow(shop.db, onlineOrderInbox, here)
  inCloud('other', 'till', { total: 7 })
  const told = { rows: [{ ...order, id: 'online:5', total: 8 }], summary: { count: 1, online: 1, sold: 8 } }
  shop.cloud.when('/api/sync/company-sales', { fields: told })
  // The payment label and `unseen` are not in what the cloud told; they come from the inbox here.
  expect(await refreshed()).toMatchObject({
    cloudManaged: true,
    rows: [{ id: 'online:5', payment_label: 'Pagar na retirada', unseen: true }],
  })
})

test('what a phone sold in the evening stands on that day, with its hour', async () => {
  const own = await sell()
  inCloud(own.sync_uuid!, 'host', { total: 10, profit: own.net_profit, businessTime: own.business_time })
  // Without a business date the day comes from the creation time: 01:30 UTC is 22:30 of the
  // evening before, three hours behind.
  inCloud('phone', 'phone', { total: 7, businessDate: '', createdAt: '2026-07-31T01:30:00.000Z' })
  const { rows } = await refreshed()
  expect(rows).toContainEqual(
    expect.objectContaining({ id: 'remote:phone', business_date: '2026-07-30', business_time: '22:30:00' }),
  )
})

test('a sale that the cloud’s first page should have is missed; one of another page is not', async () => {
  const own = await sell()
  inCloud('newer', 'till', { total: 50, businessTime: '23:00:00' })
  inCloud('older', 'till', { total: 50, businessTime: '01:00:00' })
  // The cloud's two sales fit on one page, so its list is complete and the absence of the own sale
  // means that it lags.
  expect(await refreshed({ pageSize: 2 })).toMatchObject(lags)
  // Now three sales make two pages, and the first ends at 22:00. The own sale is older than that,
  // so it may be absent from this page.
  inCloud('older', 'till', { total: 50, businessTime: '22:00:00' })
  inCloud(own.sync_uuid!, 'host', { total: 10, profit: own.net_profit, businessTime: own.business_time })
  expect(await refreshed({ pageSize: 2 })).toMatchObject({ cloudManaged: true, total: 3, pages: 2 })
})

test('a sale that another register makes right after the last answer does not wait for the next look', async () => {
  inCloud('first', 'till', { total: 5 })
  await refreshed()
  inCloud('second', 'till', { total: 7 })
  // The clock is not moved here: the news of synced data alone must make the next request look at
  // the cloud again.
  emitSyncedDataUpdated({ source: 'catalog-pull' })
  const told = news()
  await ask()
  await vi.waitFor(() => expect(news()).toBeGreaterThan(told))
  expect(await ask()).toMatchObject({ cloudManaged: true, cloudRefreshing: false, total: 2 })
})

test('without the cloud the sales of this computer are listed', async () => {
  await sell()
  shop.cloud.when('/api/sync/company-sales', { status: 500 })
  expect(await ask()).toMatchObject({ total: 1, cloudManaged: false, cloudRefreshing: true })
  setSetting('operational_sync_enabled', '0')
  // With syncing off the field is absent altogether, unlike the `false` given while the cloud
  // merely fails to answer.
  expect(await ask()).not.toHaveProperty('cloudManaged')
})
