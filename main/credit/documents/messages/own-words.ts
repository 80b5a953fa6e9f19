import { getSetting } from '../../../frame/settings'
import { renderWhatsappTemplate } from '../../../whatsapp/message-text'

export const storeName = (): string => getSetting('company_name').trim() || 'Sua empresa'

/** A message as the shop wrote it for itself; empty where it did not. */
export const inOwnWords = (
  key: 'credit_sale' | 'credit_reminder' | 'credit_paid',
  values: Readonly<Record<string, string>>,
): string => (getSetting(`whatsapp_template_${key}`).trim() ? renderWhatsappTemplate(key, values) : '')
