/*
 * Checks the order in which webhookAddress looks through its sources, that an address without
 * https is passed over, and that nothing usable gives an empty text.
 */
import { expect, test } from 'vitest'
import { webhookAddress } from './webhook-address'

// In the last row stoneWebhookUrl is not a name looked up for mercadopago, and webhooks is a text
// instead of a record, so neither counts.
test.each([
  [
    'the provider’s own record first',
    { webhookUrl: ' HTTPS://a.test/1 ' },
    { mercadoPagoWebhookUrl: 'https://b.test' },
    'HTTPS://a.test/1',
  ],
  [
    'never an open address',
    { webhookUrl: 'http://a.test' },
    { webhooks: { mercadopago: 'https://c.test' } },
    'https://c.test',
  ],
  ['nothing while none is known', {}, { stoneWebhookUrl: 'https://d.test', webhooks: 'https://e.test' }, ''],
])('the address to copy: %s', (_, card, config, address) => {
  expect(webhookAddress('mercadopago', card, config)).toBe(address)
})
