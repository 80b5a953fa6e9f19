import type { NotificationListRow } from '../../main/messages/list'

const channels: Readonly<Record<string, string>> = { internal: 'Central interna', whatsapp: 'WhatsApp' }
export const channelName = (channel: string): string => channels[channel] ?? channel

export const toWhom = ({ customer_name, pet_name }: NotificationListRow): string =>
  [customer_name || 'Interno', pet_name].filter(Boolean).join(' • ')

/** Where one puts right what stands against it, if that is in the pet shop. */
export const remedyOf = ({ status, blocked_reason }: NotificationListRow): 'tutor' | 'rule' | undefined =>
  status === 'blocked' ? remedies[blocked_reason.split(':')[0]!] : undefined

const remedies: Readonly<Record<string, 'tutor' | 'rule'>> = {
  consent_required: 'tutor',
  invalid_phone: 'tutor',
  template_required: 'rule',
}

/** What waits, was blocked or failed can be tried; the rest has arrived. */
export const canBeProcessed = ({ status }: NotificationListRow): boolean =>
  ['pending', 'blocked', 'failed'].includes(status)
