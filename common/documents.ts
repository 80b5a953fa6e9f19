import { digitsOf } from './text'

/** A company's CNPJ may have letters among its first twelve signs; its two check digits, and a whole CPF, are figures. */
const withLetters = /(?<![\p{L}\d])[a-z\d]{2}\.?[a-z\d]{3}\.?[a-z\d]{3}\/?[a-z\d]{4}-?\d{2}(?![\p{L}\d])/iu
const hasLetter = /[a-z]/i
/** "CPF52998224725" has the form of a CNPJ, and one in a hundred of them its check digits. */
const labelledCpf = /^\W*CPF(\W*\d){11}\W*$/i

const signsOf = (text: string): string => text.replace(/[^a-z\d]/gi, '').toUpperCase()

/**
 * A CPF or CNPJ as it is stored, compared and sent: without marks, letters as capitals. Of any other text its figures, for
 * people write "CPF 529.982.247-25", too.
 */
export function documentOf(value: unknown): string {
  const [written, figures] = [String(value ?? ''), digitsOf(value)]
  if (!hasLetter.test(written) || labelledCpf.test(written)) return figures
  const cnpj = signsOf(withLetters.exec(written)?.[0] ?? '')
  if (hasLetter.test(cnpj) && (hasRightCheckDigits(cnpj) || !hasRightCheckDigits(figures))) return cnpj
  // With blanks between its signs, or a page's long dash, its check digits tell it from other words.
  const signs = signsOf(written)
  return signs.length === 14 && hasRightCheckDigits(signs) && !hasRightCheckDigits(figures) ? signs : figures
}

/** What of a text that is still being typed belongs to a CPF or CNPJ: at most 14 signs. */
export function typedDocument(value: unknown): string {
  const whole = documentOf(value)
  if (isValidCpfCnpj(whole)) return whole
  const [begun = '', rest = ''] = /^([A-Z\d]{0,12})(.*)$/.exec(signsOf(String(value ?? '')))!.slice(1)
  return begun + digitsOf(rest).slice(0, 2)
}

/** Which mark stands before which sign. */
const cpfMarks: Record<number, string> = { 3: '.', 6: '.', 9: '-' }
const cnpjMarks: Record<number, string> = { 2: '.', 5: '.', 8: '/', 12: '-' }

/** The mask while one types: "8642" is "864.2"; the twelfth figure or a letter turns a CPF into a CNPJ. */
export function maskCpfCnpj(value: unknown): string {
  const signs = typedDocument(value)
  const marks = signs.length > 11 || hasLetter.test(signs) ? cnpjMarks : cpfMarks
  return Array.from(signs, (sign, at) => (marks[at] ?? '') + sign).join('')
}

/** A whole CPF or CNPJ with its marks; anything else as it was typed. */
export const documentText = (value: unknown): string =>
  [11, 14].includes(documentOf(value).length) ? maskCpfCnpj(documentOf(value)) : String(value ?? '').trim()

/** True for a CPF or CNPJ whose check digits are right, punctuated or not. */
export const isValidCpfCnpj = (value: unknown): boolean => hasRightCheckDigits(documentOf(value))

/** Whether it is a company's, by its length: nobody asks here whether it is right. */
export const isCnpj = (value: unknown): boolean => documentOf(value).length === 14

function hasRightCheckDigits(document: string): boolean {
  // 111.111.111-11 and its like pass the arithmetic, but nobody has such a number.
  if (/^(\d)\1*$/.test(document)) return false
  if (document.length === 11) return document.endsWith(checkDigits(document.slice(0, 9), 11))
  if (document.length === 14) return document.endsWith(checkDigits(document.slice(0, 12), 9))
  return false
}

/** A document as a spreadsheet gives it back: a number loses the zeros that it begins with. */
export function wholeDocument(value: unknown): string {
  const document = documentOf(value)
  const whole = document.padStart(document.length > 11 ? 14 : 11, '0')
  return isValidCpfCnpj(whole) ? whole : document
}

function checkDigits(base: string, highestWeight: number): string {
  const first = checkDigit(base, highestWeight)
  return `${first}${checkDigit(`${base}${first}`, highestWeight)}`
}

/**
 * The digit that proves the signs before it, modulo 11, in documents, invoices' access keys and tax slips. From right to
 * left the weights grow from 2, and start again after the highest. A figure counts as itself, "A" as 17, "B" as 18.
 */
export function checkDigit(signs: string, highestWeight = 9): number {
  const sum = [...signs]
    .reverse()
    .reduce((total, sign, at) => total + (sign.charCodeAt(0) - 48) * (2 + (at % (highestWeight - 1))), 0)
  const rest = sum % 11
  return rest < 2 ? 0 : 11 - rest
}
