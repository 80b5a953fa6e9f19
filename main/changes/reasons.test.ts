/*
 * Checks which flags single reasons give, then what a mixed run still owes.
 */
import { expect, test } from 'vitest'
import { classifySyncReasons, reasonsForFullSnapshot } from './reasons'

test.each([
  ['stock and money go alone', 'da entrada de compra no estoque', { criticalInventory: true }],
  ['the catalog goes first', 'da edição do produto', { catalogMutation: true }],
  ['a closing sends everything', 'do fechamento do caixa', { forceFullSnapshot: true }],
  ['records are told by their table', 'da atualização em vendors', { forceFullSnapshot: true }],
  ['a push that follows another one is short', 'coalesced-local-sync', {}],
] as const)('%s', (_, reason, sent) => {
  // A row lists only what differs from false. toEqual compares all four flags, so one set by
  // mistake fails as well.
  const nothing = { criticalInventory: false, catalogMutation: false, forceFullSnapshot: false }
  expect(classifySyncReasons([reason])).toEqual({ ...nothing, requestedPush: true, ...sent })
})

test('a closing that meets a sale is owed its full snapshot afterwards', () => {
  // The sale turns the full snapshot off, so the closing stays owed. Alone it gets its snapshot,
  // and nothing is left.
  expect(reasonsForFullSnapshot(['da venda', 'do fechamento do caixa'])).toEqual(['do fechamento do caixa'])
  expect(reasonsForFullSnapshot(['do fechamento do caixa'])).toEqual([])
  expect(reasonsForFullSnapshot(['da venda', 'coalesced-local-sync'])).toEqual([])
})
