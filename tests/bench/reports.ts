/*
 * Times the reports as a screen would ask for them, in two ways. A new question differs from the
 * last in some field, so that it has to be computed. A repeated one sends back the `mark` of an
 * earlier answer as `known`, and measures how cheaply the program finds that nothing changed. The
 * second way holds only while nothing is written between the answer and its repetition. Most
 * periods are taken from the last whole month in the database.
 */
import { shiftDate } from '../../common/dates'
import { ordinaryReportTypes, smartReportTypes } from '../../common/reports/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'
import { lastWholeMonth } from './net-sales'

export async function measureReports(line: Line, other: Bystander, db: Db): Promise<void> {
  heading('Reports')
  await measureDashboard(line, db)
  await measureTypes(line, db)
  await measureCatalog(line)
  await measureWrittenQuestions(line, db)
  await measureProductsSold(line, db)
  await measureBalance(line)
  await measureOverview(line, other, db)
}

/** A field that nobody reads makes each question a new one: an answer is remembered until the next write. */
const anew = (run: number) => ({ days: run + 1 })

async function measureTypes(line: Line, db: Db): Promise<void> {
  const month = lastWholeMonth(db)
  // The list of products doesn't depend on a month here and is timed by itself in
  // `measureCatalog`.
  for (const type of ordinaryReportTypes.filter(type => type !== 'products')) {
    const ms = await time(10, run => line.invoke('reports:run', { type, ...month, ...anew(run) }))
    note({ name: `reports:run of a month: ${type}`, ms, limit: { ms: 200 } })
  }
}

async function measureCatalog(line: Line): Promise<void> {
  const type = 'products'
  const ms = await time(5, run => line.invoke('reports:run', { type, ...anew(run) }))
  note({ name: 'reports:run of 50,000 products', ms })
  // This call isn't timed; it only fetches the mark. The repetitions leave out `days` as it does,
  // so that they ask the very same question.
  const { mark } = await line.invoke('reports:run', { type, known: '' })
  const again = await time(20, () => line.invoke('reports:run', { type, known: mark }))
  note({ name: 'The same with nothing changed', ms: again, limit: { ms: 20 } })
}

/** Two are left out: one lists the whole catalog, and no product has a supplier. */
async function measureWrittenQuestions(line: Line, db: Db): Promise<void> {
  const month = lastWholeMonth(db)
  for (const type of smartReportTypes.filter(type => type !== 'smart_least' && type !== 'smart_supplier')) {
    // Two fields change with the run: run 3 asks with entity 4 and 63 days.
    const ms = await time(10, run => line.invoke('reports:run', { type, ...month, entityId: run + 1, days: 60 + run }))
    note({ name: `A written question about a month: ${type}`, ms, limit: { ms: 200 } })
  }
}

/** The first page of a new question, and the next ones. */
async function measureProductsSold(line: Line, db: Db): Promise<void> {
  const month = lastWholeMonth(db)
  // The last minute makes the question new. Starting from 10 keeps it at two digits: run 5 ends at
  // 23:15.
  const ms = await time(10, run => line.invoke('reports:products-sold', { ...month, hourTo: `23:${run + 10}` }))
  note({ name: 'reports:products-sold of a month', ms, limit: { ms: 200 } })
  // Without `hourTo` the question stays the same and only the page moves on.
  const next = await time(20, run => line.invoke('reports:products-sold', { ...month, page: run + 1 }))
  note({ name: 'Its next page', ms: next, limit: { ms: 50 } })
}

async function measureBalance(line: Line): Promise<void> {
  const ms = await time(5, run => line.invoke('reports:inventory-balance', { page: run + 1 }))
  note({ name: 'reports:inventory-balance of 50,000 products', ms })
  // No page is given, here or in the repetitions, so the mark belongs to the question that is
  // repeated.
  const { mark } = await line.invoke('reports:inventory-balance', { known: '' })
  const again = await time(20, () => line.invoke('reports:inventory-balance', { known: mark }))
  note({ name: 'The same with nothing changed', ms: again, limit: { ms: 20 } })
}

/** The first page, of another day each time. */
async function measureDashboard(line: Line, db: Db): Promise<void> {
  const { dateTo } = lastWholeMonth(db)
  // Run 3 asks for the day three days before the month's last one; run 0, used below, stays on
  // that last day.
  const of = (run: number) => ({ period: 'custom', date: shiftDate(dateTo, -run) })
  const ms = await time(20, run => line.invoke('dashboard:summary', of(run)))
  note({ name: 'dashboard:summary', ms, limit: { ms: 200 } })
  const answer: { mark?: string } = await line.invoke('dashboard:summary', { ...of(0), known: '' })
  const again = await time(20, () => line.invoke('dashboard:summary', { ...of(0), known: answer.mark }))
  note({ name: 'The same with nothing changed', ms: again, limit: { ms: 20 } })
}

/** A ledger that is longer by one entry each time is a new question. */
async function measureOverview(line: Line, other: Bystander, db: Db): Promise<void> {
  const month = lastWholeMonth(db)
  // With both ends counted, 364 days back make 365 days: up to 2025-05-31 it begins on 2024-06-01.
  const year = { dateFrom: shiftDate(month.dateTo, -364), dateTo: month.dateTo }
  // Without `known` the whole answer is wanted; run 4 asks for 504 rows of the ledger.
  const overview = (days: typeof month, run = 0, known?: string) =>
    line.invoke('reports:studio-overview', { ...days, ledgerRows: 500 + run, known })
  const ofMonth = await time(10, run => overview(month, run))
  note({ name: 'reports:studio-overview of a month', ms: ofMonth, limit: { ms: 300 } })
  // Not awaited yet, so that the other client's requests fall into the time in which the reports
  // are computed.
  const years = time(5, run => overview(year, run))
  const waited = await other.longestWait(years)
  note({ name: 'The same of a year', ms: await years, limit: { ms: 2000 } })
  note({ name: 'Longest wait of a request meanwhile', ms: waited, limit: { ms: 50 } })
  // Run 0 keeps the ledger at 500 rows in both calls; another length would be another question,
  // and the mark wouldn't fit it.
  const { mark } = await overview(year, 0, '')
  const again = await time(20, () => overview(year, 0, mark))
  note({ name: 'The same year with nothing changed', ms: again, limit: { ms: 20 } })
}
