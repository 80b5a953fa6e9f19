/*
 * Runs reports against the real store and a bridge that answers only when a test tells it to, so
 * that the test decides in which order answers and failures come in. Calls wait in `asked` in the
 * order they were made, and `settled` lets what follows an answer finish before the store is read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveReports, reports, setReports, setSelection, setView } from '../store'
import { refreshOpenReport, runReport } from './run-report'
import { followChanges } from './use-report-runs'

type Asked = {
  channel: string
  request: Record<string, unknown>
  answer(answer: object): void
  fail(error: Error): void
}

let asked: Asked[]
const events: string[] = []
let stop: () => void
beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  const invoke = (channel: string, request: Record<string, unknown>) =>
    new Promise((answer, fail) => asked.push({ channel, request, answer, fail }))
  vi.stubGlobal('window', {
    quorvo: { invoke, on: () => () => {} },
    dispatchEvent: (event: CustomEvent) => events.push(event.type),
  })
  setReports({ dateFrom: '2026-10-01', dateTo: '2026-10-08' })
  stop = followChanges()
})
// Leaving takes a turn of each kind, so a question that a test left open cannot write into the
// next one's state. The real timers come back last, as `stop` clears a timeout of the faked ones.
afterEach(() => {
  stop()
  leaveReports()
  vi.useRealTimers()
})

const columns = (...keys: string[]) => keys.map(key => ({ key, label: key }))
const result = (of: number, keys = ['name', 'total']) => ({
  summary: [{ label: 'Total', value: of }],
  columns: columns(...keys),
  rows: [{ name: 'Café', total: of }],
})
const settled = () => vi.advanceTimersByTimeAsync(0)
const shown = () => reports().result?.summary[0]?.value

test('an answer that comes late never replaces a newer one, nor does its failure', async () => {
  runReport('sales', 'Vendas')
  runReport('cash', 'Caixas')
  // Cash has the newer turn and is answered first, with 2; the 1 for sales then comes with an old
  // turn and is dropped.
  asked[1]!.answer(result(2))
  asked[0]!.answer(result(1))
  await settled()
  expect([reports().open?.type, shown()]).toEqual(['cash', 2])

  refreshOpenReport()
  refreshOpenReport()
  asked[3]!.answer(result(4))
  asked[2]!.fail(new Error('Tarde demais'))
  await settled()
  expect(reports()).toMatchObject({ error: '', refreshing: false })
  expect(shown()).toBe(4)
})

test('what was set up in the dialog outlives a refresh, and the last answer a failure', async () => {
  runReport('sales', 'Vendas')
  asked[0]!.answer(result(1))
  await settled()
  setView({ columns: ['total'], sort: 'total:desc' })
  refreshOpenReport()
  asked[1]!.fail(new Error('Sem rede'))
  await settled()
  expect(reports()).toMatchObject({ error: 'Sem rede', view: { columns: ['total'], sort: 'total:desc' } })
  expect(shown()).toBe(1)
})

test('a filter that changes twice is asked for once, and what was on its way is dropped', async () => {
  runReport('sales', 'Vendas')
  // The change takes a turn at once, long before it asks, so the answer on the next line is
  // already too late.
  setReports({ dateFrom: '2026-10-02' })
  asked[0]!.answer(result(1))
  // This stops 20 ms short of the pause of 320, and the next change starts the pause anew.
  await vi.advanceTimersByTimeAsync(300)
  expect(shown()).toBeUndefined()
  setReports({ dateFrom: '2026-10-03' })
  await vi.advanceTimersByTimeAsync(320)
  expect(asked.slice(1).map(({ request }) => request.dateFrom)).toEqual(['2026-10-03'])

  // Half a date: nothing is asked, and nobody waits.
  setReports({ dateFrom: '' })
  // The question for the 3rd is still unanswered here: `running` is false only because half a
  // period ends it.
  await vi.advanceTimersByTimeAsync(320)
  expect(asked).toHaveLength(2)
  expect(reports().running).toBe(false)
})

test('another grouping shows what it groups by', async () => {
  setSelection({ groupBy: 'product' })
  runReport('products_sold_advanced', 'Produtos vendidos')
  const answer = (groupBy: string) => ({ groupBy, rows: [], totals: {}, total: 0 })
  asked[0]!.answer(answer('product'))
  await settled()
  expect(reports().view.columns).toContain('product_name')
  // With a result on the screen this becomes a refresh, which would keep the columns; they are
  // chosen anew only because the keys of the two answers differ.
  setSelection({ groupBy: 'supplier' })
  await vi.advanceTimersByTimeAsync(320)
  asked[1]!.answer(answer('supplier'))
  await settled()
  expect(reports().view.columns).toContain('supplier_name')
})

test('a report that answers a question asks for it first; only what is in stock does without days', async () => {
  // This can be awaited, as it returns before anything is asked; `products` below would wait for
  // an answer that nobody gives.
  await runReport('smart_product', 'Ficha completa do produto')
  expect(events).toEqual(['quorvo:prepare-report'])
  setReports({ dateFrom: '' })
  await runReport('sales', 'Vendas')
  expect(asked).toEqual([])
  runReport('products', 'Produtos')
  expect(asked).toHaveLength(1)
})
