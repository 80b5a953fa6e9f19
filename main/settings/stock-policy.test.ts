/*
 * Reads the stock policy over its request from a shop opened with given settings: without any,
 * negative sales are allowed and this computer may edit the policy.
 */
import { expect, test } from 'vitest'
import { julianaPin, openShop } from '../../tests/shop'

test.each([
  [{}, { allowNegative: true, canEdit: true, hostName: '' }],
  [
    { stock_allow_negative_sale: '0', device_role: 'terminal', host_device_name: 'Balcão' },
    { allowNegative: false, canEdit: false, hostName: 'Balcão' },
  ],
])('with %j a cashier reads %j', async (settings, policy) => {
  const shop = await openShop({ login: julianaPin, settings })
  expect(await shop.invoke('stock-policy:get')).toEqual({ ok: true, managedBy: 'host', ...policy })
  shop.close()
})
