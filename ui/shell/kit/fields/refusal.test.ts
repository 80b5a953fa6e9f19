import { expect, test } from 'vitest'
import { refusalOf } from './refusal'

const field = { type: 'text', title: '', inputMode: '', validationMessage: 'Fill out this field.' }

test.each([
  ['Preencha este campo.', { validity: { valueMissing: true } }],
  ['Escolha uma opção.', { type: 'select-one', validity: { valueMissing: true } }],
  ['Marque para continuar.', { type: 'checkbox', validity: { valueMissing: true } }],
  ['Complete a data.', { type: 'date', validity: { badInput: true, valueMissing: true } }],
  [
    'Informe o valor recebido.',
    { validity: { customError: true, valueMissing: true }, validationMessage: 'Informe o valor recebido.' },
  ],
  ['Digite pelo menos 4 números.', { inputMode: 'numeric', minLength: 4, validity: { tooShort: true } }],
  ['Escolha uma data até 31/12/2026.', { type: 'date', max: '2026-12-31', validity: { rangeOverflow: true } }],
  ['O mínimo é 0,5.', { type: 'number', min: '0.5', validity: { rangeUnderflow: true } }],
  ['Hora de 00:00 a 23:59.', { title: 'Hora de 00:00 a 23:59', validity: { patternMismatch: true } }],
])('a form is refused with "%s"', (words, asked) => {
  expect(refusalOf({ ...field, ...asked })).toBe(words)
})
