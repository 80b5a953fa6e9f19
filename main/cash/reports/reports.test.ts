/*
 * Tests the day report, the session report and the Host's remote closing and review against a shop
 * with a clock that the tests set. Times are given in UTC while the shop lives three hours behind,
 * which is what puts closings near midnight on another date. The shift helper opens and closes a
 * session through the same calls the app uses, and paper reduces a report to the text a person
 * would read.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { forceCloseCash, forceReviewCash } from '../remote'
import { getCurrentOpenCashSession } from '../sessions'
import { cashSessionSummary } from '../summary'
import { cashDayClosingReportHtml } from './day-report'
import { cashClosingReportHtml } from './session-report'

/**
 * Opened anew before each test, so sessions and clock settings do not leak from one test into the
 * next.
 */
let shop: Shop
beforeEach(async () => {
  // Noon in UTC is nine in the morning at the shop.
  shop = await openShop({ login: julianaPin, at: '2026-03-09T12:00:00Z' })
})
afterEach(() => shop.close())

/** A shift from one moment to another, in UTC. */
async function shift(from: string, to: string, operatorName = 'Juliana'): Promise<number> {
  // The clock is set before each call because opening and closing take their times from it.
  // Opening with 100 and closing with 90 leaves each shift 10 short, and the angle brackets in the
  // note show whether reports escape it.
  shop.clock.set(from)
  await shop.invoke('cash:open', { openingAmount: 100, operatorName })
  // Read before closing, since afterwards there is no open session left to ask for.
  const { id } = getCurrentOpenCashSession()!
  shop.clock.set(to)
  await shop.invoke('cash:close', { closingAmount: 90, authorizationPin: julianaPin, note: 'Faltou <troco>' })
  return id
}

/** What a person reads on the paper. */
const paper = (html: string) =>
  html
    .slice(html.indexOf('<body'))
    .replace(/<br>|<\/div>|<\/h\d>|<\/span>/g, '\n')
    .replace(/<[^>]+>/g, '')

test('the day report takes the closings of the shop’s own day and says how their review ended', async () => {
  // Closed at 22:30 on 9 March by the shop's clock, while the next one closes at 00:30 on 10
  // March. Both carry 10 March in UTC, so a report that went by the stored date would put them
  // together.
  const early = await shift('2026-03-09T12:00:00Z', '2026-03-10T01:30:00Z', 'Ana <b>')
  const late = await shift('2026-03-10T02:00:00Z', '2026-03-10T03:30:00Z', 'Bia')
  // A function, so that the report is built again after the review.
  const ninth = () => paper(cashDayClosingReportHtml('2026-03-09'))
  expect(ninth()).toContain('Ana &lt;b&gt; • ')
  expect(ninth()).toContain('0 venda(s) • aguardando conferência')
  expect(ninth()).not.toContain('Bia')
  expect(paper(cashDayClosingReportHtml('2026-03-10'))).toContain('Bia')
  expect(paper(cashDayClosingReportHtml('2026-03-11'))).toContain('Nenhum caixa fechado nesta data')

  shop.login(ritaPin)
  // No corrected amount is sent, so the 10 that were missing remain and the review ends as
  // divergent.
  await shop.invoke('cash:review', { sessionId: early })
  expect(ninth()).toContain('conferido com divergência')
  // An empty text, a day that February lacks and a date written in another order are all refused.
  for (const date of ['', '2025-02-30', '10/03/2026'])
    await expect(shop.invoke('cash:print-day', { date })).rejects.toThrow('Escolha uma data válida')

  shop.login(julianaPin)
  // Runs from noon to noon, so the history must find it on both days it touches and not on the day
  // after.
  const long = await shift('2026-03-20T12:00:00Z', '2026-03-21T12:00:00Z')
  const foundOn = async (date: string) =>
    (await shop.invoke('cash:history', { dateFrom: date, dateTo: date })).rows.map(({ session }) => session.id)
  expect([await foundOn('2026-03-20'), await foundOn('2026-03-21'), await foundOn('2026-03-22')]).toEqual([
    [long],
    [long],
    [],
  ])
  // Half past ten in the evening at the shop: the next day has begun in UTC.
  expect([await foundOn('2026-03-09'), await foundOn('2026-03-10')]).toEqual([[late, early], [late]])
  // Takes a date without leading zeros and no end date. The early session has been reviewed, so
  // only the other two are still pending, newest first.
  const pending = await shop.invoke('cash:history', { dateFrom: '2026-3-1', review: 'pending' })
  expect(pending.rows.map(({ session }) => session.id)).toEqual([long, late])
  // Three sessions at two per page make two pages, so asking for page 99 gives the last one.
  expect(await shop.invoke('cash:history', { page: 99, pageSize: 2 })).toMatchObject({ page: 2, pages: 2 })
})

test('the session report is complete, and an open session prints as it stands', async () => {
  // From 12:00 to 20:45 is the 8h 45min expected below, and 90 counted against 100 gives the
  // -10,00.
  const id = await shift('2026-03-09T12:00:00Z', '2026-03-09T20:45:00Z')
  const closed = cashClosingReportHtml(id)
  expect(paper(closed).replaceAll('\u00a0', ' ')).toContain('DIFERENÇA REAL\n-R$ 10,00')
  expect(closed).toContain('Duração: 8h 45min')
  expect(closed).toContain('Faltou &lt;troco&gt;')
  // The shift had no sales, so the section on providers must be left out altogether.
  expect(closed).not.toContain('PIX E CARTÕES POR PROVEDOR')

  await shop.invoke('cash:open', {})
  expect(cashClosingReportHtml(getCurrentOpenCashSession()!.id)).toContain('Fechamento: em aberto')
  // The report itself can be built for an open session, but Juliana may not print it through the
  // app's call.
  await expect(shop.invoke('cash:print-summary', {})).rejects.toThrow('Somente o proprietário ou um administrador')
})

test('the Host closes and reviews a session that was left open here', async () => {
  // With no sales or movements, the drawer should hold just the 80 it was opened with, and that is
  // what the Host's closing takes as counted.
  await shop.invoke('cash:open', { openingAmount: 80 })
  // Passed as text, to show that the remote functions also accept an id that is not a number.
  const cashSessionId = String(getCurrentOpenCashSession()!.id)
  expect(() => forceReviewCash({ cashSessionId })).toThrow('Feche o caixa antes da conferência.')
  expect(forceCloseCash({ cashSessionId })).toMatchObject({ closed: true, expected: 80 })
  // The same order a second time must report the closed session instead of failing.
  expect(forceCloseCash({ cashSessionId })).toMatchObject({ alreadyClosed: true, status: 'closed' })
  // One cent less than expected is enough to make the review divergent, though no status was sent.
  expect(forceReviewCash({ cashSessionId, correctedCashAmount: 79.99, reviewedBy: 'Rita' })).toMatchObject({
    reviewStatus: 'divergent',
  })
  // The correction leaves the 80 reported at closing as it was; only the difference moves, 79.99
  // less 80 being -0.01.
  expect(cashSessionSummary(Number(cashSessionId))).toMatchObject({
    session: { closed_by: 'Host', reviewed_by: 'Rita', closing_corrected_by: 'Rita' },
    operatorReportedCash: 80,
    difference: -0.01,
  })
  // An id that no session here has gets the same answer as one of another computer.
  expect(() => forceCloseCash({ cashSessionId: 999 })).toThrow('A sessão de caixa não pertence a este computador.')
})
