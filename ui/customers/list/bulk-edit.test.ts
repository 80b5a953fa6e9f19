/*
 * Checks that a bulk edit yields only the chosen changes, and that the sentence for three
 * customers names exactly these.
 */
import { expect, test } from 'vitest'
import { type BulkEdit, changesOf, editText, noEdit } from './bulk-edit'

// Each row: what differs from `noEdit`, the expected changes, the expected sentence.
test.each<[Partial<BulkEdit>, object, string]>([
  [{}, {}, ''],
  [{ tag: '  ' }, {}, ''],
  [{ status: '0' }, { active: 0 }, 'desativa os 3 clientes'],
  [{ limit: 0 }, { credit_limit: 0 }, 'aplica o limite aos 3 clientes'],
  [
    { status: '1', tag: ' VIP ', limit: 50 },
    { active: 1, tags: 'VIP', credit_limit: 50 },
    'ativa os 3 clientes, aplica a tag e o limite',
  ],
])('only what was chosen is changed: %o', (edit, changes, text) => {
  expect(changesOf({ ...noEdit, ...edit })).toEqual(changes)
  expect(editText(changesOf({ ...noEdit, ...edit }), 3)).toBe(text)
})
