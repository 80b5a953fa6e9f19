import { expect, test } from 'vitest'
import { isValidCpfCnpj, maskCpfCnpj } from './documents'

test.each([
  ['8642', '864.2'],
  ['8642097', '864.209.7'],
  ['8642097531', '864.209.753-1'],
  ['86420975318', '864.209.753-18'],
  ['864209753186', '86.420.975/3186'],
  ['86.420.975/3186-42 99', '86.420.975/3186-42'],
  [null, ''],
])('masks %s as %s', (typed, masked) => {
  expect(maskCpfCnpj(typed)).toBe(masked)
})

test.each([
  ['529.982.247-25', true],
  ['52998224725', true],
  ['529.982.247-24', false],
  ['529.982.247-35', false],
  ['11.222.333/0001-81', true],
  ['11.222.333/0001-80', false],
  ['11.222.333/0001-91', false],
  ['111.111.111-11', false],
  ['00.000.000/0000-00', false],
  ['1122233300018', false],
  ['', false],
])('%s is valid: %s', (document, valid) => {
  expect(isValidCpfCnpj(document)).toBe(valid)
})
