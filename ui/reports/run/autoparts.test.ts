/*
 * Shapes small answers without a store or a main process, and checks the labels, totals and
 * columns that come out.
 */
import { expect, test } from 'vitest'
import { shapeAutopartsReport } from './autoparts'

test('each report of the parts shop shows its own list of the one answer', () => {
  const workOrders = [
    { status: 'in_progress', count: 2, total: 150.1, actual_minutes: 30 },
    { status: 'waiting_parts', count: 1, total: 20.2 },
    { count: 1 },
  ]
  // Three rows, 2 + 1 + 1 orders, 150.1 + 20.2 in value and 30 minutes: a row without a figure
  // adds nothing. A status without a label shows its code.
  const { rows, summary, columns } = shapeAutopartsReport('autoparts_workshop', { workOrders })
  expect(rows.map(({ status_label }) => status_label)).toEqual(['Em execução', 'waiting_parts', 'Sem status'])
  expect(summary.map(({ value }) => value)).toEqual([3, 4, 170.3, 30])
  expect(columns[3]).toEqual({ key: 'estimated_minutes', label: 'Tempo previsto (min)', type: 'number' })
  const reach = { dataScopeLabel: 'Este caixa' }
  expect(shapeAutopartsReport('autoparts_abc', reach)).toMatchObject(reach)
  expect(shapeAutopartsReport('autoparts_makes', {}).summary).toMatchObject([{ label: 'Linhas encontradas', value: 0 }])
})
