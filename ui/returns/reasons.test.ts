/*
 * Checks how a reason reads: notes win over the code's label, a note that merely repeats the code
 * is ignored, and amounts get a decimal comma.
 */
import { expect, test } from 'vitest'
import { reasonText } from './reasons'

test.each([
  ['expired', 'Venceu ontem', 'Venceu ontem'],
  ['other', 'Troca de peças • diferença R$ -36.91', 'Troca de peças • diferença R$ -36,91'],
  ['expired', 'expired', 'Vencido'],
  ['wrong_item', null, 'Produto incorreto'],
  ['other', 'other', ''],
])('why goods came back: %s with the notes "%s" reads "%s"', (reason_code, reason_notes, text) => {
  expect(reasonText({ reason_code, reason_notes })).toBe(text)
})
