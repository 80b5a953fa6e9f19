import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { type CompanyMessage, canBeWrittenTo } from '../notify-company'
import { numberIsUsed } from '../number'
import { flushCompanyWhatsappPending } from './drain'

type Identity = Pick<CompanyMessage, 'event' | 'entityId' | 'qualifier' | 'phone'>

/** By which the same message is known again, for ever. */
export const messageKey = ({ event, entityId, qualifier = '', phone }: Identity): string =>
  sha256(JSON.stringify([event, entityId, qualifier, digitsOf(phone)]))

export const isKnownMessage = (message: Identity): boolean =>
  statement(state.db, 'SELECT 1 FROM company_whatsapp_pending WHERE key = ?').get(messageKey(message)) !== undefined

/** Whether messages go out by themselves in this shop. */
export const writesByItself = (): boolean => getSetting('auth_token') !== '' && numberIsUsed()

/**
 * Queues a message of the company's own number; with a network it leaves at once. True when the customer will hear of it:
 * otherwise somebody has to write.
 */
export function scheduleCompanyWhatsapp(message: CompanyMessage): boolean {
  if (!writesByItself() || !canBeWrittenTo(message.phone)) return false
  const waiting = { ...message, phone: digitsOf(message.phone) }
  statement(
    state.db,
    'INSERT INTO company_whatsapp_pending (key, payload) VALUES (?, ?) ON CONFLICT (key) DO NOTHING',
  ).run(messageKey(waiting), JSON.stringify(waiting))
  sendSoon()
  return true
}

let soon: NodeJS.Timeout | undefined

/** Several messages of one moment leave together. */
function sendSoon(): void {
  soon ??= setTimeout(() => {
    soon = undefined
    flushCompanyWhatsappPending()
  }, 50).unref()
}

export function forgetMessages(): void {
  clearTimeout(soon)
  soon = undefined
}
