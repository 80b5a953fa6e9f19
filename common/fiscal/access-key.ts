import { checkDigit } from '../documents'
import { digitsOf } from '../text'

export const accessKeyLength = 44

/**
 * An invoice's access key without the blanks and marks between its figures. It holds its issuer's CNPJ as it is, letters
 * included, but begins with a figure: "NFe" before it, as in the files' own ids, or "Chave:" is no part of it.
 */
export const bareAccessKey = (value: unknown): string =>
  String(value ?? '')
    .toUpperCase()
    .replace(/[^A-Z\d]/g, '')
    .replace(/^[A-Z]+/, '')

/** What of a text that is still being typed belongs to a key: letters stand in its issuer's CNPJ alone. */
export function typedAccessKey(value: unknown): string {
  const signs = bareAccessKey(value)
  // Where a figure was taken out to be typed anew, the letters behind it stand too far to the left.
  const begun = signs.length > 6 ? signs.slice(0, 18) : digitsOf(signs)
  return (begun + digitsOf(signs.slice(18))).slice(0, accessKeyLength)
}

/** Whether it has a key's form; its last digit is not asked. */
export const isAccessKey = (key: string): boolean => /^\d{6}[A-Z\d]{12}\d{26}$/.test(key)

/** Its last digit follows from all others. */
export const isProvenAccessKey = (key: string): boolean =>
  isAccessKey(key) && Number(key.at(-1)) === checkDigit(key.slice(0, -1))

/** Whose invoice it is. */
export const issuerOfKey = (key: string): string => (isAccessKey(key) ? key.slice(6, 20) : '')
