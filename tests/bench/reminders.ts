import { shiftDate } from '../../common/dates'
import { businessDate } from '../../main/frame/clock'
import { setSetting } from '../../main/frame/settings'
import { state } from '../../main/frame/state'
import { forgetMessages } from '../../main/whatsapp/outbox/drain'
import { dueInstallments } from '../../main/whatsapp/reminders/due'
import { remind } from '../../main/whatsapp/reminders/scan'
import { time } from './figures'

const told = 2000

/** A morning on which so many customers hear of what they owe: the longest turn that it takes, and another look at it. */
export async function measureReminders() {
  const { db } = state
  setSetting('company_whatsapp_standing', 'used')
  const horizon = shiftDate(businessDate(), 3)
  // Those who aren't reminded today still owe: they are only told not to be.
  db.exec('UPDATE credit_sales SET reminder_enabled = 0')
  db.prepare(
    `UPDATE credit_sales SET reminder_enabled = 1, whatsapp = '119' || printf('%08d', id) WHERE id IN (
       SELECT credit_sale_id FROM credit_installments
       WHERE status IN ('open', 'overdue') AND due_date <= ? GROUP BY credit_sale_id LIMIT ${told})`,
  ).run(horizon)
  const queued = remind()
  const turn = await longestPause(queued)
  forgetMessages()
  const floor = await time(9, () => db.prepare(dueInstallments).all(horizon))
  const again = await time(9, remind)
  db.exec('DELETE FROM company_whatsapp_pending')
  return { queued: await queued, turn, again, floor }
}

/** How long whoever asks something meanwhile would have waited. */
async function longestPause(work: Promise<unknown>): Promise<number> {
  let over = false
  work.finally(() => {
    over = true
  })
  let longest = 0
  for (let last = performance.now(); !over; last = performance.now()) {
    await new Promise(setImmediate)
    longest = Math.max(longest, performance.now() - last)
  }
  return longest
}
