import { expect, test } from 'vitest'
import { daysText, periods } from './periods'

test('the days that one asks for, over the turn of a year', () => {
  const asked = periods.map(({ label, days }) => `${label}: ${daysText(days('2027-01-01'))}`)
  expect(asked).toEqual([
    'Recentes: Vendas mais recentes',
    'Hoje: 01/01/2027 até 01/01/2027',
    'Ontem: 31/12/2026 até 31/12/2026',
    'Últimos 7 dias: 26/12/2026 até 01/01/2027',
    'Este mês: 01/01/2027 até 01/01/2027',
  ])
  expect(daysText({ from: '', to: '2026-12-31' })).toBe('Início até 31/12/2026')
})
