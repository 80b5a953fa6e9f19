/*
 * Checks the sales figures the Host reads against what a second register pushed, through the real
 * routes of a local cloud. One test follows discounts into report and history, the other follows a
 * site order before and after a till has charged it.
 */
import { expect, test } from 'vitest'
import { twoComputers } from '../../computer'

test('the Host hears what was taken off its prices at another register', async () => {
  const { cloud, host, till } = await twoComputers({ https: false })
  const sale = { status: 'completed', grossTotal: 20, total: 17.9 }
  await till.post('/api/sync/push', {
    sales: [
      { ...sale, syncUuid: 's1' },
      // Sent without what it came to before.
      { ...sale, syncUuid: 's2', grossTotal: undefined },
    ],
  })
  // The second sale adds 17.9 to the revenue but nothing to gross, and its missing gross must not
  // turn into a negative discount: 20 - 17.9 = 2.1 remains.
  expect(await host.get('/api/sync/company-sales')).toMatchObject({
    report: { summary: { gross: 20, discounts: 2.1, revenue: 35.8 } },
  })
  expect(await host.get('/api/sync/company-history544')).toMatchObject({
    rows: [{ discount_cents: 210 }, { discount_cents: 0 }],
  })
  await cloud.close()
})

test('an order of the site that a till charged stands in the list, and is counted with its sale', async () => {
  const { cloud, company, host, till } = await twoComputers({ https: false })
  cloud.openStore(company)
  const { id, total_cents } = cloud.orderOnline(company)
  const total = total_cents / 100
  await till.post('/api/sync/push', {
    sales: [{ syncUuid: 's1', status: 'completed', total, paymentStatus: 'approved' }],
  })
  const summary = async (query = {}) => (await host.get('/api/sync/company-sales', query)).summary
  // Nothing links the two yet, so the amount is sold twice, received once at the till and pending
  // once for the order.
  expect(await summary()).toMatchObject({ count: 2, sold: 2 * total, received: total, pending: total })

  await till.post(`/api/storefront/orders/${id}/action`, { action: 'mark_paid', paymentChannel: 'caixa' })
  // Both entries stay in the count, but the amount is now counted once.
  expect(await summary()).toMatchObject({ count: 2, sold: total, received: total, pending: 0 })
  // Asked for alone, the order has to bring its own amount, since the till's sale is not in the
  // list.
  expect(await summary({ source: 'online' })).toMatchObject({ count: 1, sold: total, received: total })
  await cloud.close()
})
