/*
 * Checks who may run reports and when the delivery reports answer, by calling the channel of a
 * test shop with a simulated cloud. Each test opens its own shop, which is closed afterwards.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop
afterEach(() => shop.close())

// The types take different branches of the channel, and the same refusal for each shows that the
// rights are checked before the branching.
test.each(['sales', 'smart_sales', 'delivery_daily'])('a cashier gets no figure of "%s"', async type => {
  shop = await openShop({ login: julianaPin })
  const refusal = 'Somente administrador ou gerente pode abrir os relatórios.'
  await expect(shop.invoke('reports:run', { type })).rejects.toThrow(refusal)
})

test('an online shop asks the cloud about its orders, any other shop has none', async () => {
  shop = await openShop({ login: ritaPin, cloud: true, at: '2026-03-10T15:00:00Z' })
  const tables = () => shop.invoke('reports:run', { type: 'delivery_tables' })
  await expect(tables()).rejects.toThrow('Este relatório pertence ao módulo Delivery.')
  // Changing the business model is what lets the same call past the check that has just refused
  // it.
  shop.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('active_business_model', 'delivery')")
  const company = shop.cloud.state.companies[0]!
  const record = { status: 'completed', fulfillmentType: 'table', businessDate: '2026-02-09', total: 80 }
  company.sales.set('a', { uuid: 'a', deviceId: '', record, taken: [] } as never)
  expect(await tables()).toMatchObject({ columns: [{ label: 'Mesa' }, {}, {}], rows: [{ orders: 1, total: 80 }] })
  // Moves past the ten seconds for which deliveryReport lets an answer be cached; otherwise the
  // earlier result could hide the 503.
  shop.clock.advance(60_000)
  shop.cloud.when('/api/storefront/reports', { status: 503, body: { error: 'Em manutenção.' } })
  await expect(tables()).rejects.toThrow('Em manutenção.')
})
