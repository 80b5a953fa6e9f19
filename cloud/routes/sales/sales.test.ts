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
  expect(await host.get('/api/sync/company-sales')).toMatchObject({
    report: { summary: { gross: 20, discounts: 2.1, revenue: 35.8 } },
  })
  expect(await host.get('/api/sync/company-history544')).toMatchObject({
    rows: [{ discount_cents: 210 }, { discount_cents: 0 }],
  })
  await cloud.close()
})
