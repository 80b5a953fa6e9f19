import { expect, test } from 'vitest'
import type { PeriodPreset } from '../store'
import { periodWords, periodWordsOf, presetDays } from './period'

test.each<[Exclude<PeriodPreset, 'custom'>, string, string, string]>([
  ['yesterday', '2026-03-01', '2026-02-28', '2026-02-28'],
  // A Sunday ends the week, a Monday is all of it.
  ['week', '2026-10-11', '2026-10-05', '2026-10-11'],
  ['week', '2026-10-12', '2026-10-12', '2026-10-12'],
  ['last30', '2026-10-08', '2026-09-09', '2026-10-08'],
  ['month', '2026-10-01', '2026-10-01', '2026-10-01'],
  ['year', '2026-10-08', '2026-01-01', '2026-10-08'],
])('%s at %s', (preset, today, dateFrom, dateTo) => {
  expect(presetDays(preset, today)).toEqual({ dateFrom, dateTo })
})

test.each([
  ['month', '2026-10-01', '2026-10-08', 'neste mês'],
  ['custom', '2026-10-01', '2026-10-08', 'de 01/10 a 08/10'],
  ['custom', '2025-12-30', '2026-01-02', 'de 30/12/2025 a 02/01/2026'],
  ['custom', '2026-10-01', '2026-10-01', 'em 01/10'],
  ['custom', '2026-02-31', '2026-10-01', 'escolha o período'],
] as const)('ends a question: %s %s', (preset, dateFrom, dateTo, words) => {
  expect(periodWords({ preset, dateFrom, dateTo })).toBe(words)
})

test('the summary of a day names that day', () => {
  const month = { preset: 'month', dateFrom: '2026-10-01', dateTo: '2026-10-08' } as const
  expect([periodWordsOf('daily', month), periodWordsOf('sales', month)]).toEqual(['em 08/10', 'neste mês'])
})

test('debts are asked about whatever their day until one is named, and nothing else is', () => {
  const days = { dateFrom: '2026-10-08', dateTo: '2026-10-08' }
  const words = (type: string, preset: 'all' | 'today') => periodWordsOf(type, { ...days, preset })
  expect([words('credit', 'all'), words('credit', 'today'), words('sales', 'all')]).toEqual(['ao todo', 'hoje', 'hoje'])
})
