/*
 * Pins how a lookup fills a draft, how another barcode takes that back, and which typed texts
 * count as codes or names. Results are fed from one call into the next, because the record of what
 * was applied travels inside the draft.
 */
import { expect, test } from 'vitest'
import { applyBarcodeLookup, chooseFound, isName, isWholeGtin, undoAutoFill } from './apply'

/**
 * The category differs from the shop's own in case and accent, so it matches only after folding.
 */
const guarana = {
  name: 'Guaraná Serra 2 L',
  brand: 'Serra',
  category: 'refrigerântes',
  quantity: '2 L',
  attribution: 'Fonte: Quorvo',
  ncm: '22021000',
}
const categories = [{ name: 'Refrigerantes' }, { name: 'Serra', parent_id: 1 }]

test('a lookup fills what is empty, and another code takes it back but for what was edited', () => {
  const draft = { barcode: '7891', name: '', category: 'Geral', subcategory: 'x', notes: 'minha nota', brand: 'Minha' }
  const first = applyBarcodeLookup(draft, guarana, categories)
  expect(first).toMatchObject({
    name: 'Guaraná Serra 2 L',
    brand: 'Minha',
    category: 'Refrigerantes',
    subcategory: '',
    ncm: '22021000',
    notes: 'minha nota\nEmbalagem: 2 L\nFonte: Quorvo',
  })
  // The barcode is unchanged, so the very same object must come back.
  expect(undoAutoFill(first)).toBe(first)
  // Looked up again, the notes say it once.
  expect(applyBarcodeLookup(first, guarana, categories)).toEqual(first)
  // The name no longer equals what the lookup wrote, so it stays, while the untouched category
  // returns to 'Geral'.
  const back = undoAutoFill({ ...first, name: 'Guaraná', barcode: '7892' })
  expect(back).toMatchObject({ name: 'Guaraná', category: 'Geral', ncm: '', notes: 'minha nota' })
  expect(undoAutoFill(back)).toBe(back)
})

test('a chosen title remembers what was typed', () => {
  const chosen = chooseFound({ barcode: '1', name: 'Meu nome' }, 'name', 'Outro', 'Fonte')
  expect(chosen).toMatchObject({ name: 'Outro', notes: 'Fonte' })
  // The second choice must keep the first 'before', or undoing would end at 'Outro'.
  const again = chooseFound(chosen, 'name', 'Terceiro', 'Fonte')
  expect(undoAutoFill({ ...again, barcode: '2' }).name).toBe('Meu nome')
})

test.each([
  ['7891000100103', true],
  ['12345678', true],
  ['1234567890', false],
  ['78910001001a', false],
])('"%s" is looked up by itself: %s', (code, whole) => {
  expect(isWholeGtin(code)).toBe(whole)
})

test('who begins a new product with its name does not give it a barcode of words', () => {
  for (const name of ['Queijo', 'Pão de queijo', 'Coca 2 L', 'Pé ', 'Pé de']) expect(isName(name), name).toBe(true)
  for (const code of ['789 1000 100103', 'ABC123', 'F 000 ZS0 222', 'F 0', '']) expect(isName(code), code).toBe(false)
})
