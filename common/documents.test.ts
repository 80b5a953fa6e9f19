/*
 * Pins how CPF, CNPJ and access key text is cleaned, masked and proven, from half-typed input to
 * the stored form. Tables of input and expected result drive most cases. Masking and validity both
 * build on what documentOf returns, so a change there can show up in several tables at once.
 */
import { expect, test } from 'vitest'
import { documentOf, documentText, isValidCpfCnpj, maskCpfCnpj, wholeDocument } from './documents'
import { bareAccessKey, isProvenAccessKey, issuerOfKey, typedAccessKey } from './fiscal/access-key'

// Eleven figures still take the CPF marks; a twelfth figure, or one letter, moves them to the CNPJ
// places, so "12a" becomes "12.A".
test.each([
  ['8642', '864.2'],
  ['8642097', '864.209.7'],
  ['8642097531', '864.209.753-1'],
  ['86420975318', '864.209.753-18'],
  ['864209753186', '86.420.975/3186'],
  ['86.420.975/3186-42 99', '86.420.975/3186-42'],
  ['CPF 529.982.247-25', '529.982.247-25'],
  ['12a', '12.A'],
  ['12.abc.345/01d', '12.ABC.345/01D'],
  ['12abc34501dex3599', '12.ABC.345/01DE-35'],
  [null, ''],
])('masks %s as %s', (typed, masked) => {
  expect(maskCpfCnpj(typed)).toBe(masked)
})

// For the CPF, the ending 24 breaks only the second check digit and 35 the first; thirteen figures
// fail by length alone.
test.each([
  ['529.982.247-25', true],
  ['52998224725', true],
  ['529.982.247-24', false],
  ['529.982.247-35', false],
  ['11.222.333/0001-81', true],
  ['11.222.333/0001-80', false],
  ['11.222.333/0001-91', false],
  ['12.ABC.345/01DE-35', true],
  ['12abc34501de35', true],
  ['12.ABC.345/01DE-36', false],
  ['12.ABD.345/01DE-35', false],
  ['111.111.111-11', false],
  ['00.000.000/0000-00', false],
  ['1122233300018', false],
  ['', false],
])('%s is valid: %s', (document, valid) => {
  expect(isValidCpfCnpj(document)).toBe(valid)
})

// "CPF52998224725" has fourteen signs in the form of a CNPJ, so the label has to be recognised
// first.
test.each([
  [' 12.abc.345/01de-35 ', '12ABC34501DE35'],
  ['CNPJ: 12.ABC.345/01DE-35', '12ABC34501DE35'],
  ['11.222.333/0001-81', '11222333000181'],
  ['CPF 529.982.247-25', '52998224725'],
  ['CPF52998224725', '52998224725'],
  ['12 ABC 345 / 01DE – 35', '12ABC34501DE35'],
  ['não tem, ligar 18 99999-0001', '18999990001'],
  [52998224725, '52998224725'],
  [undefined, ''],
])('%j is stored as %j', (written, stored) => {
  expect(documentOf(written)).toBe(stored)
})

test('a document is shown with its marks, and a sheet gives it back its zeros', () => {
  expect(documentText('12ABC34501DE35')).toBe('12.ABC.345/01DE-35')
  expect(documentText('isento')).toBe('isento')
  // The zeros stay only because 00000000191 has the right check digits.
  expect(wholeDocument(191)).toBe('00000000191')
  expect(wholeDocument('12abc34501de35')).toBe('12ABC34501DE35')
})

test("an access key holds its issuer's letters, and its last digit proves them", () => {
  const key = bareAccessKey('NFe3526 0112 abc3 4501 de35 5500 1000 0012 3410 0000 0012')
  expect(issuerOfKey(key)).toBe('12ABC34501DE35')
  expect([`Chave de acesso: ${key}`, `NF-e ${key.toLowerCase()}`, 'sem chave'].map(bareAccessKey)).toEqual([
    key,
    key,
    '',
  ])
  // Tries all ten endings, so the sample's own last digit need not be right.
  const last = [...'0123456789'].filter(digit => isProvenAccessKey(key.slice(0, -1) + digit))
  expect(last).toHaveLength(1)
  // Index 8 is the "A" of the issuer's CNPJ.
  expect(isProvenAccessKey(`${key.slice(0, 8)}D${key.slice(9, -1)}${last[0]}`)).toBe(false)
})

// A letter among the first six signs is dropped; the seventh may be one.
test.each([
  ['35a26', '3526'],
  ['352601ab', '352601AB'],
  [
    'chave 3526 0112 abc3 4501 de35 5500 1000 0012 3410 0000 0012, paga',
    '35260112ABC34501DE35550010000012341000000012',
  ],
  ['5260112ABC34501DE3555', '5260112ABC34501DE3555'],
])('of %j belongs to an access key: %j', (typed, key) => {
  expect(typedAccessKey(typed)).toBe(key)
})
