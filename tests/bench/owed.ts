import { businessTimestampParts, defaultTimezone } from '../../common/dates'
import { lateInstallments } from '../../main/credit/late-interest/apply'
import { creditRefreshSearches } from '../../main/credit/status-refresh'
import type { CreditSummaryQuery } from '../../main/credit/summary/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

/** What customers owe, read anew each time: another till has just sold something. */
export async function measureOwed(line: Line, db: Db): Promise<void> {
  heading('What is owed, with 5,000 open debts among 20,000')
  const write = db.prepare("UPDATE settings SET value = value WHERE key = 'tenant_id'")
  const summary = async (name: string, query: CreditSummaryQuery) => {
    const ask = () => {
      write.run()
      return line.invoke('credit:summary', query)
    }
    note({ name, ms: await time(20, ask), limit: { ms: 200 } })
  }
  await summary('credit:summary', {})
  await summary('The same, searched by name', { search: 'cliente 12' })
  await summary('The same, searched by receipt', { search: 'REC-1' })

  const rule = { enabled: true, rate: 1, mode: 'monthly', graceDays: 0, applyExisting: true } as const
  const { settings } = await line.invoke('credit:late-interest:settings-save', rule)
  // Somebody who owes little: nearly all that is asked for is whether anything changed.
  const customerId = db.prepare('SELECT max(id) FROM customers').pluck().get() as number
  const ms = await time(25, () => {
    write.run()
    return line.invoke('credit:customer-debt-preview', { customerId })
  })
  const searches = [...creditRefreshSearches, lateInstallments(settings)].map(sql => db.prepare(sql))
  const today = businessTimestampParts(Date.now(), defaultTimezone).date
  const floor = await time(25, () => {
    write.run()
    for (const search of searches) search.all({ today, activatedOn: today })
  })
  note({ name: 'Nothing new, with interest on late payments', ms, floor, limit: { ratio: 3 } })
  await line.invoke('credit:late-interest:settings-save', { ...rule, enabled: false })
}
