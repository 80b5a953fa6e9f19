/*
 * Builds a WhatsApp message about the state of an order and hands it to `openContactWhatsApp`. The
 * order is read by its id, so the text tells what is stored, not what an open form has yet to
 * save.
 */
import type { Fields } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { digitsOf } from '../../../../common/text'
import { openContactWhatsApp } from '../../../../main/customers/contact'
import { companyWhatsappStoreName } from '../../../../main/whatsapp/store-name'
import { promisedText } from '../../common/promised'
import { statusLabel } from '../../common/states'
import { knownDetail } from './read'

/** Opens a chat with the customer, the news of the device written and ready to be sent. */
export async function tellCustomer({ id }: Fields): Promise<{ ok: true }> {
  const order = knownDetail(id)
  const phone = digitsOf(order.customer_phone)
  if (!phone) throw new Error('Cadastre o WhatsApp do cliente nesta ordem.')
  // Empty parts are dropped so that no double space remains: 'Tablet', '' and 'X1' give 'Tablet
  // X1'.
  const device = [order.device_type, order.brand, order.model].filter(Boolean).join(' ')
  // The line with the promised date is there only when the order has one, while the two empty
  // texts stay as blank lines.
  const lines = [
    `Olá, ${order.customer_name}!`,
    '',
    'Atualização da sua assistência técnica:',
    `🔧 OS: ${order.order_number}`,
    `📱 Aparelho: ${device}`,
    `📋 Status: ${statusLabel(order.status)}`,
    `💬 Defeito: ${order.reported_defect}`,
    `💰 Total: ${currency(order.total)}`,
    ...(order.estimated_delivery_at ? [`📅 Previsão: ${promisedText(order.estimated_delivery_at)}`] : []),
    '',
    companyWhatsappStoreName('Minha assistência'),
  ]
  return openContactWhatsApp({ phone, message: lines.join('\n') })
}
