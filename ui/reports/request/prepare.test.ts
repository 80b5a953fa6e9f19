/*
 * Drives a report request through the real store, from a sentence or a press in the list to the
 * pending question, with the main process replaced by one mocked call that answers with the shop's
 * day. The store is shared by the tests, so it is left after each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Shell, shellStore } from '../../shell/layout/shell'
import { leaveReports, reports, setReports } from '../store'
import { changePlan, chooseReport, openPlan, planOf, prepareRequest, whatIsMissing } from './prepare'

const date = '2026-10-08'
const invoke = vi.fn()
beforeEach(() => {
  invoke.mockReset().mockResolvedValue({ date, timezone: 'America/Sao_Paulo' })
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  shellStore.setState({ vertical: { autoparts: false } as Shell['vertical'] })
})
afterEach(leaveReports)

/**
 * Judges the plan afresh from the store at each call, by the same two steps that openPlan takes
 * before it opens anything.
 */
const missing = () => whatIsMissing(planOf(reports()))

test('a question waits for the shop’s day, and nothing that it doesn’t name narrows it', async () => {
  setReports({ operatorNames: ['Rita'], preset: 'month' })
  await prepareRequest('vendas de ontem das 14h às 18h')
  expect(reports()).toMatchObject({ preset: 'yesterday', dateFrom: '2026-10-07', operatorNames: [] })
  expect(missing()).toBe('')

  // What is chosen beside it then holds.
  setReports({ operatorNames: ['Juliana'] })
  openPlan()
  expect(reports().pendingQuestion).toMatchObject({
    type: 'smart_sales',
    hourFrom: '14:00',
    preset: 'yesterday',
    operatorNames: ['Juliana'],
  })
})

// The first openPlan stops because entityId is still 0, so no question is pending; with 7 chosen,
// the second one goes through.
test('a report about one product opens once it is known which', async () => {
  await prepareRequest('ficha do produto "café <b>" neste mês')
  expect(reports().plan).toMatchObject({ type: 'smart_product', entitySearch: 'cafe <b>' })
  openPlan()
  expect(reports().pendingQuestion).toBeNull()
  expect(missing()).toBe('Escolha o produto')
  changePlan({ entityId: 7, entitySearch: 'Café' })
  openPlan()
  expect(reports().pendingQuestion).toMatchObject({ entityId: 7, search: 'Café' })
  // The next report about all goods isn't narrowed by it.
  expect(reports().selection.search).toBe('')
})

// Both calls set their type before either waits. When the first goes on, the plan says sales, so
// it returns without opening products.
test('a report that is chosen before the shop’s day is known opens for it, and the last one chosen alone', async () => {
  await Promise.all([chooseReport('products'), chooseReport('sales')])
  expect(reports()).toMatchObject({ open: { type: 'sales' }, dateFrom: date, dateTo: date })
})
