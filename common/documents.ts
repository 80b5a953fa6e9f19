import { digitsOf } from './text'

/** The digits of a CPF or CNPJ as far as they count: at most 14. */
export const documentDigits = (value: unknown): string => digitsOf(value).slice(0, 14)

/** Which mark stands before which digit. */
const cpfMarks: Record<number, string> = { 3: '.', 6: '.', 9: '-' }
const cnpjMarks: Record<number, string> = { 2: '.', 5: '.', 8: '/', 12: '-' }

/** The mask while one types: "8642" is "864.2"; the twelfth digit turns a CPF into a CNPJ. */
export function maskCpfCnpj(value: unknown): string {
  const digits = documentDigits(value)
  const marks = digits.length > 11 ? cnpjMarks : cpfMarks
  return Array.from(digits, (digit, at) => (marks[at] ?? '') + digit).join('')
}

/** A whole CPF or CNPJ with its marks; anything else as it was typed. */
export const documentText = (value: unknown): string =>
  [11, 14].includes(digitsOf(value).length) ? maskCpfCnpj(value) : String(value ?? '').trim()

/** True for a CPF or CNPJ whose check digits are right, punctuated or not. */
export function isValidCpfCnpj(value: unknown): boolean {
  const digits = digitsOf(value)
  // 111.111.111-11 and its like pass the arithmetic, but nobody has such a number.
  if (/^(\d)\1*$/.test(digits)) return false
  if (digits.length === 11) return digits.endsWith(checkDigits(digits.slice(0, 9), 11))
  if (digits.length === 14) return digits.endsWith(checkDigits(digits.slice(0, 12), 9))
  return false
}

/** The digits of a document as a spreadsheet gives it back: a number loses the zeros that it begins with. */
export function wholeDocument(value: unknown): string {
  const digits = digitsOf(value)
  const whole = digits.padStart(digits.length > 11 ? 14 : 11, '0')
  return isValidCpfCnpj(whole) ? whole : digits
}

function checkDigits(base: string, highestWeight: number): string {
  const first = checkDigit(base, highestWeight)
  return `${first}${checkDigit(`${base}${first}`, highestWeight)}`
}

/**
 * The digit that proves those before it, modulo 11, in documents, invoices' access keys and tax slips. From right to left
 * the weights grow from 2, and start again after the highest.
 */
export function checkDigit(digits: string, highestWeight = 9): number {
  const sum = [...digits]
    .reverse()
    .reduce((total, digit, at) => total + Number(digit) * (2 + (at % (highestWeight - 1))), 0)
  const rest = sum % 11
  return rest < 2 ? 0 : 11 - rest
}
