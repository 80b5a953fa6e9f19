import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { type CompanyMessage, canBeWrittenTo } from '../notify-company'
import { numberIsUsed } from '../number'
import { sendSoon } from './drain'

type Identity = Pick<CompanyMessage, 'event' | 'entityId' | 'qualifier' | 'phone'>

/** By which the same message is known again, for ever. */
const messageKey = ({ event, entityId, qualifier = '', phone }: Identity): string =>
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
  const key = messageKey(waiting)
  statement(
    state.db,
    'INSERT INTO company_whatsapp_pending (key, payload) VALUES (?, ?) ON CONFLICT (key) DO NOTHING',
  ).run(key, JSON.stringify(waiting))
  sendSoon()
  return isOnItsWay(key)
}

/** One that was refused or dropped before is not sent again. */
const isOnItsWay = (key: string): boolean =>
  statement(state.db, "SELECT 1 FROM company_whatsapp_pending WHERE key = ? AND status IN ('pending', 'accepted')").get(
    key,
  ) !== undefined
