/*
 * Times the questions about debts under the condition that something was just written, so that no
 * answer comes from memory. The last measure turns interest on, compares the program's answer with
 * the bare searches behind it, and turns interest off again for whatever runs next.
 */
import { businessTimestampParts, defaultTimezone } from '../../common/dates'
import { lateInstallments } from '../../main/credit/late-interest/apply'
import { creditRefreshSearches } from '../../main/credit/status-refresh'
import type { CreditSummaryQuery } from '../../main/credit/summary/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'

/** The program remembers what it read until something is written. Each run comes after somebody has done so. */
async function timeAnew(line: Line, ask: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < 22; run++) {
    // The route alternates, so that each update differs from the one before. It stays outside the
    // clock.
    await line.invoke('presence:update', { route: run % 2 ? '/pdv' : '/clientes' })
    const begun = performance.now()
    await ask()
    // The first two runs only warm up, which leaves 20 for the median.
    if (run >= 2) times.push(performance.now() - begun)
  }
  return median(times)
}

export async function measureOwed(line: Line, db: Db): Promise<void> {
  heading('What is owed, with 5,000 open debts among 20,000')
  const summary = async (name: string, query: CreditSummaryQuery) =>
    note({ name, ms: await timeAnew(line, () => line.invoke('credit:summary', query)), limit: { ms: 200 } })
  await summary('credit:summary', {})
  await summary('The same, searched by name', { search: 'cliente 12' })
  await summary('The same, searched by receipt', { search: 'REC-1' })

  const rule = { enabled: true, rate: 1, mode: 'monthly', graceDays: 0, applyExisting: true } as const
  const { settings } = await line.invoke('credit:late-interest:settings-save', rule)
  // One customer's debt is read in no time: what takes long is to find out that everything stands as it did.
  const ms = await timeAnew(line, () => line.invoke('credit:customer-debt-preview', { customerId: 1 }))
  // The floor: the same searches run straight on the database, with the settings the program has
  // just saved.
  const searches = [...creditRefreshSearches, lateInstallments(settings)].map(sql => db.prepare(sql))
  const today = businessTimestampParts(Date.now(), defaultTimezone).date
  const floor = await time(20, () => {
    for (const search of searches) search.all({ today, activatedOn: today })
  })
  note({ name: 'Nothing new, with interest on late payments', ms, floor, limit: { ratio: 3 } })
  await line.invoke('credit:late-interest:settings-save', { ...rule, enabled: false })
}
