/*
 * Pins the exact wording of the elapsed time of a session and of the message after a cash close,
 * with one table of cases for each.
 */
import { expect, test } from 'vitest'
import { cashCloseResultMessage } from './close-message'
import { formatSessionElapsed } from './times'

// 1500 minutes are one day of 1440 plus 60, so the minutes are written even when they are 0. An
// end before the start reads as a dash.
test.each([
  [0, '0min'],
  [61, '1h 1min'],
  [1500, '1d 1h 0min'],
  [-1, '—'],
])('%i minutes read %s', (minutes, text) => {
  // Both moments are passed in, so the result does not depend on the clock.
  const start = new Date('2026-03-14T10:00:00Z')
  expect(formatSessionElapsed(start.toISOString(), new Date(start.getTime() + minutes * 60_000))).toBe(text)
})

test.each([
  [{}, 'success', 'Caixa fechado. Nenhum relatório foi impresso; o admin pode imprimir depois.'],
  [
    { closeReportChoice: 'day', closeReportPrinted: true },
    'success',
    'Relatório do dia enviado para a impressora configurada.',
  ],
  [
    { closeReportChoice: 'cash' },
    'warning',
    'Caixa fechado, mas resumo deste caixa não imprimiu: verifique a impressora.',
  ],
  [
    { closeReportChoice: 'cash', closeReportPrintError: 'Sem papel.' },
    'warning',
    'Caixa fechado, mas resumo deste caixa não imprimiu: Sem papel.',
  ],
] as const)('after a close with %o', (outcome, tone, message) => {
  expect(cashCloseResultMessage(outcome)).toEqual({ tone, message })
})
