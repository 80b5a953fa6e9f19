import { expect, test } from 'vitest'
import { isMeant } from '../../../common/catalog/name-match'
import { codeAmongKeys, codeInNumber, codeInWords, codesIn, ownCode, wholeText } from './codes'

const milk = '7890000000017'

test.each([
  ['the field was empty', milk, '', [milk]],
  ['a quantity was typed before', `5*${milk}`, '5*', [`5*${milk}`, milk]],
  ['a word had been left there', 'arr4711', 'arr', ['arr4711', '4711']],
  ['it came right after a word', `arr${milk}`, '', [`arr${milk}`, milk]],
  ['it followed a figure', `1${milk}`, '', [`1${milk}`, milk]],
  // Its last figures may well be somebody else's code.
  ['the scanner paused for long', milk, '7890000', [milk]],
  ['nobody knows it', '17890000000018', '', ['17890000000018']],
  ['somebody wrote a name and stopped to think', 'camisa 42', 'camisa', ['camisa 42']],
  ['the word was typed anew', 'arroz', 'ca', ['arroz']],
])('which codes a text may stand for when %s', (_, text, left, codes) => {
  expect(codesIn(text, left)).toEqual(codes)
})

test.each([
  ['the focus came late', '0000017', milk, milk],
  ['a quantity stood there', `5*${milk}`, milk, `5*${milk}`],
  ['something else was typed before', 'feijao', 'arrfeijao', 'feijao'],
  ['the focus was elsewhere', '', milk, milk],
])('the whole text when %s', (_, field, keys, text) => {
  expect(wholeText(field, keys)).toBe(text)
})

test.each([
  ['a quantity', '250', '250', ''],
  ['a hundred metres in millimetres', '100000', '100000', ''],
  ['a price', '1500,00', '1500,00', ''],
  ['a weight with its unit', '500g', '500g', ''],
  ['a code', milk, milk, milk],
  ['a code behind a quantity', `2${milk}`, `2${milk}`, milk],
  ['a code after a pause', milk, '00017', milk],
  ['the end of a code', '17', milk, milk],
  ['a code with letters, which an amount does not keep', '123', 'AB123', 'AB123'],
])('%s in a field for a number', (_, field, keys, code) => {
  expect(codeInNumber(field, keys, 7)).toBe(code)
})

test.each([
  ["a shop's own code", '4711', 30, '4711'],
  ['a weight', '1500', 240, ''],
  ['a price', '12,50', 30, ''],
  ['a barcode, which its length tells', `2${milk}`, 60, ''],
])('%s, as short as a number', (_, keys, ms, code) => {
  expect(ownCode(keys, ms)).toBe(code)
})

test.each([
  ['a barcode', milk, 60, milk],
  ['a barcode of a radio scanner', milk, 1900, milk],
  ['a barcode right behind a name', `Ana${milk}`, 90, milk],
  ['a barcode of a radio scanner, right behind a figure', `5${milk}`, 900, milk],
  ["a shop's own code", 'A-4711', 40, 'A-4711'],
  ['a short barcode', '78900011', 60, '78900011'],
  ['a postcode that a hand writes', '78900011', 900, ''],
  ["a company's number that a hand writes", '17890000000014', 1700, ''],
  ['a phone number with its country', '5511987654326', 1500, ''],
  ['a year that a hand writes', '2024', 300, ''],
  // One in ten looks like a printed barcode.
  ['a state registration of 12 figures', '110042490117', 1300, ''],
  ['a state registration of 13 figures', '7021234560019', 1300, ''],
  ["an animal's chip that a hand writes", '981000123456783', 1400, ''],
  ['a document whose end looks like a barcode', '11222333000505', 50, ''],
  ['a phone number that comes in no time', '11987654321', 5, ''],
  ['an e-mail that comes in no time', 'ana1@sol.test', 5, ''],
])('%s among the keys of a form', (_, keys, ms, code) => {
  expect(codeAmongKeys(keys, { ms, expected: 'words' })).toBe(code)
  // Where a form waits for figures, their speed says little.
  expect(codeAmongKeys(keys, { ms, expected: 'number' })).toBe(code.length > 7 ? code : '')
  expect(codeAmongKeys(keys, { ms, expected: 'figures' })).toBe(code.length > 12 ? code : '')
})

test.each([
  ["a company's document with letters", '12ABC34501DE35', ''],
  ['a code that only looks like one', '12ABC34501DE36', '12ABC34501DE36'],
  ['a code with as many figures as a phone number', 'ABC45678901299', 'ABC45678901299'],
])('%s that comes in no time', (_, keys, code) => {
  expect(codeAmongKeys(keys, { ms: 50, expected: 'words' })).toBe(code)
})

test('where codes are expected, foreign goods are read by a radio scanner, too', () => {
  const pen = '4006381333931'
  expect((['codes', 'words'] as const).map(expected => codeAmongKeys(pen, { ms: 1900, expected }))).toEqual([pen, ''])
})

test("an invoice's key is read whole, whatever its end looks like", () => {
  const key = `35260112ABC34501DE3555001000001${milk}`
  expect(codeAmongKeys(key, { ms: 130, expected: 'codes' })).toBe(key)
})

test.each([
  ['a barcode, by a scanner that pauses', milk, '00017', 1400, milk],
  ['a barcode behind a question', `Quanto vendi em 2024${milk}`, milk, 60, milk],
  ["a shop's own code", '4711', '4711', 30, '4711'],
  ['a year', 'Quanto vendi em 2024', '2024', 450, ''],
  ['a phone number', 'De quem é 18999990000', '18999990000', 2000, ''],
  ['a question in a hurry', 'e o 42', 'e o 42', 90, ''],
])('%s in a sentence', (_, words, keys, ms, code) => {
  expect(codeInWords(words, keys, ms)).toBe(code)
})

test.each([
  ['cola', true],
  ['350', true],
  ['50', false],
  ['0 m', true],
])('"cola 350 ml" is meant by "%s": %s', (search, meant) => {
  expect(isMeant('cola 350 ml', search)).toBe(meant)
})
