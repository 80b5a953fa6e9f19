/*
 * Pins what a reader of a report gets to see: the text of a single value, the rows that a search
 * leaves, and when rows may stand side by side in a chart or as the greatest parts.
 */
import { expect, test } from 'vitest'
import type { ReportValueType } from '../../../common/reports/result'
import { firstView } from '../store'
import { greatestParts, reportChartSeries } from './chart-points'
import { shownRows } from './shown-rows'
import { formatReportValue } from './values'

// Percents carry one or two decimals, so 30 gains a zero and 12.345 is rounded. Plain objects
// inherit `constructor`, so that row shows that only a status name of the list's own is read.
test.each<[unknown, ReportValueType | undefined, string]>([
  [null, 'money', '—'],
  [1234.5, 'money', '1.234,50'],
  [12.345, 'percent', '12,35%'],
  [30, 'percent', '30,0%'],
  ['', 'date', '—'],
  ['2025-03-01', 'date', '01/03/2025'],
  ['2025-03-01T01:30:00Z', 'date', '28/02/25, 22:30'],
  ['divergent', 'cash_status', 'Conferido com divergência'],
  ['constructor', 'cash_status', 'Pendente'],
  ['', 'number', '0'],
  [2.5, 'number', '2,5'],
  [1.234, undefined, '1,234'],
  ['=1+1', undefined, '=1+1'],
])('reads %j as %s', (value, type, text) => expect(formatReportValue(value, type)).toEqual(text))

test('a search finds what one reads, in columns that are hidden too', () => {
  const columns = [
    { key: 'name', label: 'Nome' },
    { key: 'total', label: 'Total', type: 'money' as const },
    { key: 'review', label: 'Conferência', type: 'cash_status' as const },
  ]
  const rows = [
    { name: 'Águas', total: 10, review: 'reviewed' },
    { name: 'Bolo', total: 1250, review: 'open' },
  ]
  const found = (search: string) =>
    shownRows('cash', { columns, rows, summary: [] }, { ...firstView, search }).found.map(({ name }) => name)
  // 1250 is found as "1.250" because the search goes through the text as the table writes it, not
  // through the number.
  expect(['agua ', '1.250', 'conferido', 'R$', 'nada'].map(found)).toEqual([
    ['Águas'],
    ['Bolo'],
    ['Águas'],
    ['Águas', 'Bolo'],
    [],
  ])
})

test('single rows are compared only where each has a name of its own', () => {
  const chart = (rows: object[]) => reportChartSeries({ rows: rows as never }).map(({ label }) => label)
  // "Pão" drops out, having neither revenue nor profit, and the last row is still "Linha 3", as
  // rows are numbered before that.
  expect(chart([{ name: 'Café', total: 3 }, { name: 'Pão', total: 0 }, { total: 2 }])).toEqual(['Café', 'Linha 3'])
  expect(
    chart([
      { work_shift_label: 'Manhã', total: 3 },
      { work_shift_label: 'Manhã', total: 4 },
    ]),
  ).toEqual([])
  expect(chart([{ total: 3 }, { total: 4 }])).toEqual([])
})

test('who has the greatest part is looked for in all rows, in whatever order they come', () => {
  const rows = Array.from({ length: 30 }, (_, at) => ({ product_id: at + 1, name: 'Lápis', revenue: at }))
  // The greatest stand at the end, past the 24 rows that a chart draws. Their common name is no
  // hindrance, as each has another product_id.
  expect(greatestParts({ rows }, 2)).toEqual([
    { label: 'Lápis', revenue: 29 },
    { label: 'Lápis', revenue: 28 },
  ])
  const greatest = [{ product_id: 31, name: 'Bateria', revenue: 900 }]
  expect(greatestParts({ rows, greatest }, 2)).toEqual([{ label: 'Bateria', revenue: 900 }])
  const sizes = ['Camisa P', 'Camisa M'].map(name => ({ product_id: 1, name, revenue: 5 }))
  expect(greatestParts({ rows: sizes }, 2)).toHaveLength(2)
  // Two drawers of one person.
  const drawers = [40, 50].map(totalSales => ({ operator: 'Rita', totalSales }))
  // Without a product_id both rows count as one owner, 1 against 2 parts, so the list comes back
  // empty instead of with a sum of 90.
  expect(greatestParts({ rows: drawers }, 2)).toEqual([])
})
