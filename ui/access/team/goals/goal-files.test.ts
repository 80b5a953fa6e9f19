/*
 * Checks the spreadsheet text for names that begin like a formula or contain quotes, along with
 * its header and line format.
 */
import { expect, test } from 'vitest'
import type { TeamRow } from '../../../../common/people/team-goals'
import { goalsCsv } from './goal-files'

test('a spreadsheet gets every name as a text and never as a formula', () => {
  const goal = { amount: 100, orders: 0, bonusEnabled: false, bonusType: 'fixed' as const, bonus: 0 }
  // The cast allows a partial row: these are the fields the export reads, apart from the name
  // added below.
  const row = { kind: 'user', orders: 2, amount: 10.5, goal, progress: 10.5, bonusDue: 0 } as TeamRow
  const [head, ...lines] = goalsCsv([
    { ...row, name: '=1+1' },
    { ...row, name: 'Ana "Nina"' },
  ]).split('\r\n')
  expect(head).toBe('\uFEFFNome;Tipo;Pedidos;Vendido;Meta valor;Meta pedidos;Conclusão %;Bônus previsto')
  expect(lines).toEqual([
    `"'=1+1";"Funcionário";"2";"10.5";"100";"0";"10.5";"0"`,
    `"Ana ""Nina""";"Funcionário";"2";"10.5";"100";"0";"10.5";"0"`,
  ])
})
