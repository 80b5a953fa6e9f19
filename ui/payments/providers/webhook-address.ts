import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'

/** Providers that call the shop's cloud back, and the names under which it tells them where. */
const names = {
  mercadopago: ['mercadoPagoWebhookUrl', 'mercadopagoWebhookUrl', 'webhooks.mercadopago', 'webhookUrl'],
  pagbank: ['pagBankWebhookUrl', 'pagbankWebhookUrl', 'pagSeguroWebhookUrl', 'webhooks.pagbank'],
  stone: ['stoneWebhookUrl', 'webhooks.stone'],
} as const
export type CalledBack = keyof typeof names

const ofCard = ['webhookUrl', 'webhook_url', 'notificationUrl', 'notification_url', 'callbackUrl']

/** The company's own address for a provider's news; only an encrypted one is worth copying. */
export function webhookAddress(provider: CalledBack, card: Fields, config: Fields): string {
  const webhooks = recordOf(config.webhooks)
  const known = [
    ...ofCard.map(name => card[name]),
    ...names[provider].map(name =>
      name.startsWith('webhooks.') ? webhooks[name.slice('webhooks.'.length)] : config[name],
    ),
  ]
  return known.map(textOf).find(address => /^https:\/\//i.test(address)) ?? ''
}
