import { textOf } from '../fields'

/** The manufacturer's barcode when its check digit is right, else nothing. A shop's own codes are none. */
export function validBarcode(value: unknown): string {
  const code = textOf(value)
  if (!/^(\d{8}|\d{12,14})$/.test(code) || /^0+$/.test(code)) return ''
  return checkDigitFits(code) ? code : ''
}

/** Whether the last digit is the check digit of the others, however many they are. */
export function checkDigitFits(code: string): boolean {
  const digits = [...code].reverse().map(Number)
  // From the right: the check digit itself, then 3, 1, 3, 1 ...
  return digits.reduce((all, digit, place) => all + digit * (place % 2 ? 3 : 1), 0) % 10 === 0
}

/** The barcode of an invoice's line. Suppliers write it with blanks, and "SEM GTIN" or zeros where there is none. */
export const invoiceBarcode = (value: unknown): string => validBarcode(textOf(value).replace(/\s/g, ''))
