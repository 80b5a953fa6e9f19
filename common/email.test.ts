/*
 * Pins the cleaning of addresses and the check that runs on the cleaned text.
 */
import { expect, test } from 'vitest'
import { isValidEmail, normalizeAccountEmail } from './email'

test('takes out what a keyboard left in the address', () => {
  expect(normalizeAccountEmail(' José´.Silva＠Loja。com．br ~')).toBe('jose.silva@loja.com.br')
  expect(normalizeAccountEmail(undefined)).toBe('')
})

test.each([
  ['ana@loja.com.br', true],
  ['Ana Souza@loja.com', true],
  ['ana@l.co', true],
  ['ana@loja', false],
  ['ana@loja.c', false],
  ['ana@-loja.com', false],
  ['ana@loja@x.com', false],
  ['@loja.com', false],
])('%s is valid: %s', (email, valid) => {
  expect(isValidEmail(email)).toBe(valid)
})
