import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveReports, reports, setReports } from '../store'
import { closeReport } from './open-report'
import { loadOverview, readBusinessDay } from './overview'

type Answer = (answer: object) => void

const asked: { request: Record<string, unknown>; answer: Answer }[] = []
const invoke = vi.fn(
  (_channel: string, request: Record<string, unknown>) =>
    new Promise<object>(answer => asked.push({ request, answer })),
)
beforeEach(() => {
  asked.length = 0
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  setReports({ dateFrom: '2026-10-01', dateTo: '2026-10-08' })
})
afterEach(leaveReports)

const overview = (revenue: number) => ({ mark: String(revenue), summary: { revenue }, cashOptions: [] })

test('the figures are those of the last question, however late the others come', async () => {
  const first = loadOverview()
  setReports({ dateFrom: '2026-10-08' })
  const second = loadOverview({ quiet: true })
  asked[1]!.answer(overview(2))
  await second
  asked[0]!.answer(overview(1))
  await first
  expect(reports()).toMatchObject({ overview: { summary: { revenue: 2 } } })

  const shown = reports().overview
  const again = loadOverview({ quiet: true })
  expect(asked[2]!.request).toMatchObject({ dateFrom: '2026-10-08', known: '2' })
  asked[2]!.answer({ unchanged: true, mark: '2' })
  await again
  expect(reports().overview).toBe(shown)
})

test('nothing is asked for days that no calendar has, or that run backwards', async () => {
  setReports({ dateFrom: '2026-02-31' })
  await loadOverview()
  setReports({ dateFrom: '2026-10-09' })
  await loadOverview()
  expect(asked).toEqual([])
})

test('after midnight, today is another day; dates of one’s own stay', async () => {
  const clock = async (date: string) => {
    const read = readBusinessDay()
    asked.pop()!.answer({ date, timezone: 'America/Sao_Paulo' })
    await read
  }
  await clock('2026-10-08')
  expect(reports().dateFrom).toBe('2026-10-08')
  await clock('2026-10-09')
  expect(reports().dateFrom).toBe('2026-10-09')
  setReports({ preset: 'custom' })
  await clock('2026-10-10')
  expect(reports()).toMatchObject({ today: '2026-10-10', dateFrom: '2026-10-09' })
})

test('a report stays open while it is being saved', () => {
  setReports({ open: { type: 'sales', title: 'Vendas' }, exporting: 'reports:export-pdf' })
  expect(closeReport()).toBe(false)
  expect(reports().open).not.toBeNull()
  setReports({ exporting: '' })
  expect(closeReport()).toBe(true)
  expect(reports().open).toBeNull()
})
