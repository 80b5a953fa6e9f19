import { expect, test } from 'vitest'
import { documentIn } from './typed-documents'

test.each([
  ['CNPJ 12.abc.345/01de-35', '12.ABC.345/01DE-35'],
  ['CPF: 52998224725, Ana', '52998224725'],
  ['11.222.333/0001-81', '11.222.333/0001-81'],
  ['529 982 247 25', '529 982 247 25'],
  ['isento', 'ISENTO'],
])('%j is pasted into a field for a document as %j', (pasted, text) => {
  expect(documentIn(pasted)).toBe(text)
})
