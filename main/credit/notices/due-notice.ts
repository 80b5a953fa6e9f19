/*
 * Puts together a short text of what is overdue or soon due on store credit and shows it once per
 * business day. The desktop is tried first, then the program's own notice. The stored date is the
 * guard against repeating it, and a single timer tries again as long as neither way has shown it.
 */
import { currency } from '../../../common/money'
import { businessDate } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { emitPdvNotification, notificationCategoryEnabled } from '../../notifications/notify'
import { notifyOnDesktop } from '../../notifications/on-desktop'
import { creditOwedNow } from '../summary/summary'

const title = 'Carnês e fiados para cobrar'
const route = '/fiados'
const untilSomebodyIsThere = 10_000
let later: NodeJS.Timeout | undefined

/** Tells once a day what is to be collected. A day on which nothing is goes on being looked at. */
export function notifyCreditDueOnceDaily(): void {
  // A call from elsewhere takes the place of a waiting retry, so two timers never run side by
  // side.
  clearTimeout(later)
  try {
    const today = businessDate()
    if (!notificationCategoryEnabled('receivable') || getSetting('credit_last_notification_date') === today) return
    const body = whatIsDue()
    if (!body) return
    // The date is stored after one of the two has shown the text; stored earlier, a notice nobody
    // saw would use up the day. `unref` lets the process end while the retry waits.
    if (notifyOnDesktop({ title, body, route }) || shownInside(body)) setSetting('credit_last_notification_date', today)
    else later = setTimeout(notifyCreditDueOnceDaily, untilSomebodyIsThere).unref()
  } catch (error) {
    appendRuntimeLog(`Falha ao exibir aviso de fiados: ${messageOf(error)}`)
  }
}

function whatIsDue(): string {
  const owed = creditOwedNow()
  const lines: [count: number, text: string][] = [
    [owed.overdueCount, `parcela(s) vencida(s) — ${currency(owed.overdue)}`],
    [owed.dueSoonCount, `parcela(s) vencendo em breve — ${currency(owed.dueSoon)}`],
    [owed.bookletOverdueCount, 'parcela(s) de carnê aguardam consulta ou cobrança'],
  ]
  // Counts of 0 drop out, and with none left the text is empty, which the caller takes as nothing
  // to tell.
  return lines
    .filter(([count]) => count > 0)
    .map(([count, text]) => `${count} ${text}`)
    .join('\n')
}

/** Not every system has such notices. The program's own are for whoever is logged in, and have one line. */
function shownInside(text: string): boolean {
  const body = text.replaceAll('\n', ' • ')
  return (
    !!state.currentOperator && !!emitPdvNotification({ title, body, route, type: 'warning', category: 'receivable' })
  )
}
