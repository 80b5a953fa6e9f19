/*
 * Fixes how typed amounts are read, in which order the sizes of a product are listed, and when a
 * scanned code means exactly one line. The catalog and the scanner both build on these functions.
 */
import { expect, test } from 'vitest'
import type { Found } from '../../main/records/search'
import { choicesOf, meantBy, quantityOf } from './rows'

test('amounts are read as people write them, and nothing else is one', () => {
  const typed = { '2,5': 2.5, ' 12 ': 12, '0.125': 0.125 }
  for (const [text, amount] of Object.entries(typed)) expect(quantityOf(text)).toBe(amount)
  // `Number` alone would take '' for 0, '1e9' for a billion and '0x10' for 16, so the pattern has
  // to refuse them first.
  for (const text of ['', '-2', '1e9', '1.000,5', '0x10', 'dois']) expect(quantityOf(text)).toBeNaN()
})

test('the size that was scanned or named comes first, for Enter takes the first line', () => {
  const size = (id: number, name: string, barcode: string) => ({ id, name, barcode, sku: '', stock: 5, available: 5 })
  // The shirt's own number is passed on to the codes of all three sizes.
  const shirt = {
    ...{ id: 7, name: 'Camiseta Básica', barcode: '', sku: '4711' },
    variants: [size(1, 'Azul P', '7890000000017'), size(2, 'Azul M', '7890000000024'), size(3, 'Branca M', '')],
  }
  const found = (search: string) => choicesOf([shirt] as unknown as Found['rows'], 'stock', 'products', search)
  const first = (search: string) => found(search)[0]?.key
  expect(first('7890000000024')).toBe('7:2')
  // Size 3 matches two of the words, "branca" and "m", size 2 only "m", and size 1 none.
  expect(first('camiseta branca m')).toBe('7:3')
  // No size has this word, so all score 0 and the stable sort keeps their given order.
  expect(first('camiseta')).toBe('7:1')
  // One size has the code that was read; of the shirt's own number somebody has to choose.
  const cap = { id: 8, name: 'Boné', barcode: '7890000471100', sku: 'B-1' }
  const read = (code: string, rows: object[] = [shirt]) =>
    meantBy(code, choicesOf(rows as Found['rows'], 'stock', 'products', code))?.key
  expect(read('7890000000024')).toBe('7:2')
  expect(read('4711')).toBeUndefined()
  // Its figures stand within the cap's barcode, which is something else.
  expect(read('4711', [cap])).toBeUndefined()
  expect(read('B-1', [cap])).toBe('8')
})
