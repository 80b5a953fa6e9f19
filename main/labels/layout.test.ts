/*
 * Tries the checks of a layout at their edges: what is still accepted, what is just refused, and
 * what is left of a choice when it is kept. Most refusals have an accepted neighbour, so a limit
 * that moves by a step shows up on one side or the other.
 */
import { expect, test } from 'vitest'
import type { LabelRequest } from '../../common/printing/labels'
import { normalizeLayout, savedConfig } from './layout'
import { labelPresets } from './presets'

const sheet = labelPresets.find(({ id }) => id === 'pimaco-a4251')!

test.each<[LabelRequest, object]>([
  [{}, { mode: 'roll', widthMm: 50, heightMm: 30, paddingMm: 1.15, paperWidth: 50, paperHeight: 30, copies: 1 }],
  [
    { widthMm: '38,2', columns: 3, gapX: 2 },
    { widthMm: 38.2, paperWidth: 118.6 },
  ],
  [{ heightMm: 10, paddingMm: 4.99 }, { paddingMm: 4.99 }],
  [{ paperWidth: 49.99 }, { paperWidth: 49.99 }],
  [{ marginLeft: 1, offsetX: -1 }, { paperWidth: 51 }],
  [
    { ...sheet, startPosition: 65 },
    { startPosition: 65, paperHeight: 297 },
  ],
])('%j stands on its paper', (given, expected) => {
  expect(normalizeLayout(given)).toMatchObject(expected)
})

test.each<[LabelRequest, string]>([
  [{ widthMm: 'abc' }, 'Largura da etiqueta: informe um valor entre 10 e 300.'],
  [{ copies: '1e9' }, 'Cópias por produto: informe um valor entre 1 e 1000.'],
  [{ columns: 10, widthMm: 100, gapX: 1, paperWidth: '' }, 'Largura do papel: informe um valor entre 10 e 1000.'],
  [{ heightMm: 10, paddingMm: 5 }, 'A margem interna precisa deixar espaço para o conteúdo.'],
  [{ paperWidth: 49.98 }, 'são necessários 50.00 × 30.00 mm.'],
  [{ offsetX: -1 }, 'O ajuste de posição ultrapassa o papel.'],
  [{ ...sheet, offsetX: 5 }, 'O ajuste de posição ultrapassa o papel.'],
  [{ ...sheet, startPosition: 66 }, 'Primeira posição: informe um valor entre 1 e 65.'],
  [{ ...sheet, startPosition: 2.5 }, 'Primeira posição: use um número inteiro.'],
])('%j is refused', (given, message) => {
  expect(() => normalizeLayout(given)).toThrow(message)
})

test('paper that follows its labels goes on doing so when it is kept', () => {
  // The empty width stays empty though 50 was worked out for it, while the height given as text
  // comes back as a number.
  const kept = savedConfig({ paperWidth: '', paperHeight: '40', startPosition: 1, ids: ['1'], quantities: { 1: 2 } })
  expect(kept).toMatchObject({ widthMm: 50, paperWidth: '', paperHeight: 40, startPosition: 1 })
  expect(kept).not.toHaveProperty('ids')
  expect(kept).not.toHaveProperty('quantities')
})
