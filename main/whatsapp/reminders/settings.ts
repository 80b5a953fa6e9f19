/*
 * Reads and saves what the shop chose about reminders. Saving brings the input into range, makes
 * the next scan start afresh and answers with the settings as read back.
 */
import { type Fields, isSet } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { reminderDays, reminderDaysWithin } from '../../credit/reminder-days'
import { statement } from '../../database/statements'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { forgetReminderScan } from './scan'

export const remindersSettings427 = () => ({
  daysBefore: reminderDays(),
  accountsEnabled: getSetting('whatsapp_accounts_reminders_enabled') === '1',
  ownerPhone: getSetting('whatsapp_finance_owner_phone'),
  pending: statement<number>(state.db, "SELECT COUNT(*) FROM company_whatsapp_pending WHERE status = 'pending'")
    .pluck()
    .get()!,
})

export function saveReminderSettings({ daysBefore, accountsEnabled, ownerPhone }: Fields) {
  // A request for 45 days is stored as 30, and '+55 (11) 98765-0000' as 5511987650000.
  setSettings({
    credit_reminder_days: String(reminderDaysWithin(daysBefore)),
    whatsapp_accounts_reminders_enabled: isSet(accountsEnabled) ? '1' : '0',
    whatsapp_finance_owner_phone: digitsOf(ownerPhone).slice(0, 15),
  })
  // Without this the scan could keep to its pause of fifteen minutes before it sees the change.
  forgetReminderScan()
  return remindersSettings427()
}
