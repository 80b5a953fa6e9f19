/*
 * Checks the plain functions behind the report dialog, without drawing anything: sorting rows, the
 * first columns, the route of a row and the points of the charts. Inputs are cut down to the
 * fields that each function reads, which is why some are cast to never.
 */
import { expect, test } from 'vitest'
import { shiftDate } from '../../../common/dates'
import type { ReportColumn } from '../../../common/reports/result'
import { chartDays } from './chart/chart-days'
import { daysAsked } from './chart/use-chart-points'
import { essentialColumns } from './essential-columns'
import { reportRowAction } from './row-action'
import { sortReportRows } from './sort-rows'

/**
 * There is no cost column here, so "cost:asc" has to leave the rows as they came.
 */
const columns: ReportColumn[] = [
  { key: 'name', label: 'Nome' },
  { key: 'total', label: 'Total', type: 'money' },
]

test.each([
  ['name:asc', ['agua', 'Água', 'Item 2', 'Item 10']],
  ['total:desc', ['Água', 'agua', 'Item 10', 'Item 2']],
  ['', ['Item 10', 'agua', 'Água', 'Item 2']],
  ['cost:asc', ['Item 10', 'agua', 'Água', 'Item 2']],
])('sorts by "%s"', (sort, names) => {
  // The names ask for more than plain character order, which would put "Item 10" before "Item 2"
  // and "Água" last. The null total has to come after 3 when the order is descending.
  const rows = [
    { name: 'Item 10', total: 3 },
    { name: 'agua', total: 20 },
    { name: 'Água', total: 100 },
    { name: 'Item 2', total: null },
  ]
  expect(sortReportRows(rows, columns, sort).map(({ name }) => name)).toEqual(names)
})

test('begins with what one wants to see, or with the first nine columns', () => {
  const many = ['actions', ...'abcdefghijk'].map(key => ({ key, label: key }))
  // "finance" has no list of its own: "actions" is left out, then nine of the eleven letters
  // remain.
  expect(essentialColumns('finance', { columns: many })).toEqual([...'abcdefghi'])
  // "sales" has a list, but none of its keys is among these columns, so it falls back in the same
  // way.
  expect(essentialColumns('sales', { columns: many })).toEqual([...'abcdefghi'])
  const sales = ['created_at', 'profit', 'number'].map(key => ({ key, label: key }))
  expect(essentialColumns('sales', { columns: sales })).toEqual(['number', 'created_at'])
})

// Among the cases: product_id wins over id, a missing id leads to the plain product screen or to
// entry 0, a text is encoded for the query, and "orders" gets its route from the catalogue,
// without the row's id.
test.each<[string, object, string | undefined]>([
  ['sales', { id: 7 }, '/vendas?sale=7'],
  ['best_sellers', { id: 3, product_id: 9 }, '/produtos?edit=9'],
  ['expiry', {}, '/produtos'],
  ['shifts', { id: 'manhã&x=1' }, '/caixa?shift=manh%C3%A3%26x%3D1'],
  ['finance', {}, '/financeiro?entry=0'],
  ['orders', { id: 7 }, '/vendas'],
  ['smart_sales', { id: 7 }, '/vendas?sale=7'],
  ['smart_customers', { customer_id: 4 }, '/clientes?detail=4'],
  ['smart_dormant', { product_id: 9 }, '/produtos?edit=9'],
  ['constructor', { id: 7 }, undefined],
])('%s leads to the record behind the row', (type, row, route) => {
  expect(reportRowAction(type, row as never)?.route).toBe(route)
})

test('a chart covers the whole period: a long one by its months', () => {
  // The hundred days are 1 in January, 28 in February, 31 in March, 30 in April and 10 in May, so
  // at 10 a day each month's sum shows how many days went into it.
  const days = Array.from({ length: 100 }, (_, at) => ({ date: shiftDate('2026-01-31', at), revenue: 10, profit: 1 }))
  // Forty days are below the limit of 92 and stay single points.
  expect(chartDays(days.slice(0, 40))).toHaveLength(40)
  expect(chartDays(days)).toEqual([
    { key: '2026-01', revenue: 10, profit: 1 },
    { key: '2026-02', revenue: 280, profit: 28 },
    { key: '2026-03', revenue: 310, profit: 31 },
    { key: '2026-04', revenue: 300, profit: 30 },
    { key: '2026-05', revenue: 100, profit: 10 },
  ])
})

test('below what one person sold stands no chart of the whole shop', () => {
  const asked = {
    dateFrom: '2026-12-01',
    dateTo: '2026-12-31',
    operatorNames: ['Tiago'],
    workShifts: [],
    cashDevices: [],
  }
  // Gives the number of points when the overview at hand was asked for these people, while the
  // state asks for Tiago. One without names covers everybody and must give none.
  const of = (operatorNames: string[]) => {
    const filters = { operatorNames, workShifts: [], cashDevices: [] }
    return daysAsked({ ...asked, overview: { period: asked, filters, trend: [{ date: '2026-12-04' }] } } as never)
      .length
  }
  expect([of([]), of(['Tiago'])]).toEqual([0, 1])
})

test('hours follow each other, whichever is the busiest', () => {
  // Both labels read as hours, so they are put in order of time although 14:00 came first.
  const hours = ['14:00', '09:00'].map(label => ({ label, revenue: 1 }))
  expect(chartDays(hours).map(({ key }) => key)).toEqual(['09:00', '14:00'])
})
