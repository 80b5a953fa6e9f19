/*
 * Checks the Host's copy of other registers' sales from the outside: rows shaped like the cloud's
 * go in through ingest, and the sales list, the detail, the finance dashboard or the tables
 * themselves show what became of them. Together the tests hold the rule that a sale counts once,
 * stands in the list as it was sold, and counts in reports without what came back. Each test has a
 * shop of its own, so rows and settings don't carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { hostHistory544 } from './store'

let shop: Shop
beforeEach(async () => {
  // The fixed clock keeps the July dates of the sample sales near today, whenever the tests run.
  shop = await openShop({ login: ritaPin, at: '2026-07-31T15:00:00Z' })
  // The same tenant as in the sample rows; ingest refuses rows of another, and copies are looked
  // up under this setting.
  setSetting('tenant_id', 'shop')
})
afterEach(() => shop.close())

/** A night sale: in the instant's own text it is tomorrow already. */
const row = (uuid: string, more: object = {}, payload: object = {}) => ({
  ...{ tenant_id: 'shop', local_uuid: uuid, device_id: 'till', device_name: 'Caixa 2', register_code: '02' },
  ...{ cash_session_local_id: '7', cash_opened_at: '2026-07-30T20:00:00Z', shift_label: 'Noite' },
  ...{ operator_name: 'Bia', sold_at: '2026-07-31T01:30:00Z', sale_number: 'V1', total_cents: 1250, gross_cents: 1250 },
  ...{ payment_method: 'pix', customer_name: 'Ana' },
  payload: {
    ...{ businessDate: '2026-07-30', businessTime: '22:30:00', fulfillmentType: 'pickup', fiscalRequested: true },
    payments: [{ methodCode: 'pix', methodName: 'Pix', amount: 12.5, receivedAmount: 12.5 }],
    items: [
      { name: 'Café', quantity: 1, unitPrice: 10, total: 10 },
      { name: 'Pão', quantity: 5, unitPrice: 0.5, total: 2.5 },
    ],
    ...payload,
  },
  ...more,
})

const list = (query = {}) => shop.invoke('sales:recent', query)

test('a sale that comes again keeps its place, and its session its sum', async () => {
  const history = hostHistory544()
  // Spread over the payload, these undefined values take the business date and time away, so they
  // must be worked out from sold_at: 01:30 UTC on the 31st is still the 30th here.
  const ofPhone = { businessDate: undefined, businessTime: undefined }
  await history.ingest('shop', [row('one'), row('two', { total_cents: 300, cash_session_local_id: null }, ofPhone)])
  // The same uuid with a new total and one item instead of two: the sale must be replaced, its old
  // second line gone.
  await history.ingest('shop', [row('one', { total_cents: 900 }, { items: [{ name: 'Café', quantity: 1, total: 9 }] })])
  expect(history.count()).toBe(2)
  const found = await list({ day: '2026-07-30' })
  // 9 + 3 = 12. A sum that still held the first version of 'one' would be 12.5 too high.
  expect(found).toMatchObject({
    ...{ total: 2, summary: { count: 2, sold: 12, received: 12 }, historyCached: true },
    rows: [
      { id: 'remote:two', total: 3 },
      { id: 'remote:one', total: 9, payment_label: 'Pix', remote: true, access: { actionMode: 'host_remote_command' } },
    ],
  })
  // The sale without a session id gets an entry of its own instead of joining session 7 of the
  // same register.
  expect(found.cashBreakdown).toMatchObject([
    { device_name: 'Caixa 2', register_code: '02', sold: 9 },
    { device_name: 'Caixa 2', sold: 3 },
  ])
  expect(await list({ search: 'ana', shift: 'night' })).toMatchObject({ total: 2 })
  expect(await shop.invoke('sales:detail', { saleId: 'remote:one' })).toMatchObject({
    ...{ cached: true, sale: { id: 'remote:one', fulfillment_type: 'pickup' }, payments: [{ amount: 12.5 }] },
    items: [{ description: 'Café', total: 9 }],
  })

  await history.clear()
  expect([history.count(), (await list()).total]).toEqual([0, 0])
  // Looks into the sums table itself, because an empty list wouldn't reveal sums left behind.
  expect(shop.db.prepare('SELECT count(*) FROM host_sales_sums544').pluck().get()).toBe(0)
})

test('a sale that is stored here later is this computer’s own, and stands there once', async () => {
  const history = hostHistory544()
  await history.ingest('shop', [row('phone')])
  // This insert fires the trigger that deletes the copy with the same sync_uuid, along with its
  // payments, items and fiscal note.
  shop.db.exec(`INSERT INTO sales (number, subtotal, total, payment_method, sync_uuid, business_date, created_at)
    VALUES ('V9', 12.5, 12.5, 'pix', 'phone', '2026-07-30', '2026-07-31T01:30:00Z')`)
  // The cloud may send the sale again afterwards. Its total of 0.01 would show up in the list if a
  // second copy were made.
  await history.ingest('shop', [row('phone', { total_cents: 1 })])
  expect(await list()).toMatchObject({ total: 1, summary: { sold: 12.5 }, rows: [{ number: 'V9' }] })
  // The own sale was inserted without items, so any line joined here would belong to a copy still
  // standing.
  const parts = history.view.prepare('SELECT count(*) FROM sales s JOIN sale_items i ON i.sale_id = s.id').pluck().get()
  expect(parts).toBe(0)
})

test('what comes back later leaves the sale in the list as it was sold', async () => {
  const after = { status: 'cancelled', total: 0, items: [], returnAdjustment447: { amount: 12.5 } }
  const originalSale447 = { status: 'completed', total: 12.5, grossTotal: 12.5, items: [{ name: 'Café', quantity: 1 }] }
  // The row and its payload tell the state after the return, 0 and cancelled. Because
  // returnAdjustment447 is there, the copy takes status and total from originalSale447, hence 12.5
  // in the list.
  const returned = row('back', { sale_status: 'cancelled', total_cents: 0 }, { ...after, originalSale447 })
  await hostHistory544().ingest('shop', [returned])
  expect(await list()).toMatchObject({ total: 1, summary: { sold: 12.5 } })
})

test('of a sale on credit its register tells what is still owed', async () => {
  const onCredit = { sale_status: 'credit_receivable', total_cents: 10_000 }
  const before = row('before', onCredit, { paymentStatus: 'pending' })
  // With creditOpen, 30.5 is still owed; the sale before it has no such field and counts in full,
  // so 100 + 30.5 = 130.5.
  const debt = row('debt', onCredit, { paymentStatus: 'pending', creditOpen: 30.5 })
  await hostHistory544().ingest('shop', [before, debt])
  expect(await list()).toMatchObject({ summary: { pending: 130.5 } })
})

test('the company’s result counts a copied sale without what came back of it', async () => {
  const half = { status: 'completed', total: 5, grossTotal: 5, profit: 2, returnAdjustment447: { amount: 7.5 } }
  const whole = { status: 'cancelled', total: 0, returnAdjustment447: { amount: 12.5 } }
  const originalSale447 = { status: 'completed', total: 12.5, grossTotal: 12.5, profit: 6 }
  await hostHistory544().ingest('shop', [
    row('half', {}, { ...half, originalSale447 }),
    row('whole', {}, { ...whole, originalSale447 }),
    row('other', { total_cents: 100, gross_cents: 100 }, { payments: [] }),
  ])
  // 'half' keeps 5 of 12.5, 'whole' is cancelled and 'other' adds 1, which makes two sales and 6.
  // The Pix payment of 12.5 shrinks in the same proportion, 12.5 × (5 / 12.5) = 5.
  const { summary, payments, bestMonths } = await shop.invoke('finance:dashboard')
  expect(summary).toMatchObject({ sale_count: 2, gross_sales: 6, sale_profit: 2 })
  expect(payments).toMatchObject([{ name: 'Pix', amount: 5 }])
  expect(bestMonths).toMatchObject([{ period_key: '2026-07', sale_count: 2, gross: 6 }])
  // The list takes the same three sales as they were sold: 12.5 + 12.5 + 1.
  expect(await list()).toMatchObject({ summary: { sold: 26 } })
})

// Each case changes some of the fields below and expects the vendor's id and the operator's
// username. A vendor of 0 means nobody, null that nothing is known.
test.each([
  ['by this Host’s numbers', { hostDeviceId: 'here' }, [2, 'juliana']],
  ['by those of a former Host', { hostDeviceId: 'there' }, [1, 'bia']],
  ['for a vendor whom nobody here knows', { hostDeviceId: 'there', vendorName: 'Zeca' }, [0, 'bia']],
  ['for nobody', { hostDeviceId: 'here', vendorHostId: '', vendorName: '' }, [0, 'juliana']],
  ['without a word of it', { vendorName: undefined, vendorHostId: undefined }, [null, 'bia']],
  ['on a phone', { vendorName: undefined, vendorHostId: undefined, saleOrigin: 'mobile' }, [0, 'bia']],
])('whose a sale was is told %s', async (_, told, whose) => {
  setSetting('cloud_device_id', 'here')
  shop.db.exec("INSERT INTO vendors (name, created_at, updated_at) VALUES ('Carla', '', ''), ('Rui', '', '')")
  // Number and name point to different people on purpose: vendor 2 is Rui, while 'CARLA' finds
  // Carla, vendor 1, despite the capitals. The result thus shows which way was taken.
  const sent = { vendorHostId: '2', vendorName: 'CARLA', operatorHostId: '2', operatorUsername: 'bia', ...told }
  await hostHistory544().ingest('shop', [row('one', {}, sent)])
  expect(shop.db.prepare('SELECT vendor_id, operator_username FROM host_sales544').raw().get()).toEqual(whose)
})

test('of a page with anything of another company nothing is stored', async () => {
  const history = hostHistory544()
  // The good row comes first in the page, so a count of 0 proves that it isn't kept when a later
  // one is refused. A row without a uuid is refused in the same way.
  for (const wrong of [row('two', { tenant_id: 'other' }), row('')])
    await expect(history.ingest('shop', [row('one'), wrong])).rejects.toThrow('Histórico de outra empresa descartado.')
  expect(history.count()).toBe(0)
})

test('the copy is read together with the own sales, and never written', async () => {
  const { view } = hostHistory544()
  await hostHistory544().ingest('shop', [row('one')])
  // Lower case and a line break before the table name must not keep the copies from being found;
  // the 2 are the two items of 'one'.
  const read = 'select count(*) from sales s join\n sale_items i on i.sale_id = s.id'
  expect(view.prepare(read).pluck().get()).toBe(2)
  // The update runs without an error but leaves the copied sale alone, as the 12.5 read afterwards
  // shows. That read begins with WITH, which must reach the copies just as a plain SELECT does.
  view.prepare("UPDATE sales SET total = 0 WHERE sync_uuid = 'one'").run()
  expect(view.prepare('WITH all_sales AS (SELECT total FROM sales) SELECT total FROM all_sales').pluck().get()).toBe(
    12.5,
  )
})
