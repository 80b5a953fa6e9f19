import { validBarcode } from '../../../common/catalog/gtin'
import { isValidCpfCnpj } from '../../../common/documents'
import { isAccessKey } from '../../../common/fiscal/access-key'
import { digitsOf } from '../../../common/text'

/* What of a text was read by a scanner. A code is known by what stood there before it, by its length and by its check digit;
   by the speed of its keys only where nothing else tells it: radio scanners pause in the middle of a code. */

/** The complete 13 figures of a printed barcode behind something else; "" where there is none. */
function barcodeAtEnd(text: string): string {
  const [code] = text.length > 13 ? (/\d{13}$/.exec(text) ?? []) : []
  if (!code) return ''
  const sum = [...code].reduce((total, figure, at) => total + Number(figure) * (at % 2 ? 3 : 1), 0)
  return sum % 10 ? '' : code
}

/**
 * Every code that a text may stand for, the likeliest first; `left` is what stood in the field when its last keys began
 * to come. A word that somebody had looked for is no part of the code after it. Figures are: they may be its beginning.
 */
export function codesIn(text: string, left = ''): string[] {
  const added = /\p{L}$/u.test(left) && text.startsWith(left) ? text.slice(left.length) : ''
  const codes = [text.trim(), /^\S*\d\S*$/.test(added) ? added : '', barcodeAtEnd(text)]
  return [...new Set(codes.filter(Boolean))]
}

/** What was read while the field was gained, emptied or selected under the scanner: it lacks the first figures. */
export function wholeText(field: string, keys: string): string {
  const missing = keys.endsWith(field) ? keys.slice(0, keys.length - field.length) : ''
  return !field || /^[\d*]+$/.test(missing) ? keys : field
}

/** "500g", "1,5 kg", "2m": a measure with its unit. */
const withUnit = /^[\d.,]+\s*(k?g|m{1,2})$/i

/**
 * The code that fell into a field for a number; "" when somebody typed that number. `longest` is how many figures one
 * may have there.
 */
export function codeInNumber(field: string, keys: string, longest: number): string {
  if (/\p{L}/u.test(keys)) return keys.length > 3 && !withUnit.test(keys) ? keys : ''
  const written = /\d*$/.exec(field)![0]
  // Its first figures may have gone elsewhere, before the field had the focus.
  const figures = /^\d+$/.test(keys) && keys.length > written.length ? keys : written
  if (figures.length <= longest) return ''
  return barcodeAtEnd(figures) || (keys.length > longest ? keys : figures)
}

/** Fewer keys before Enter are somebody's. */
export const shortestCode = 4

/** More figures than this in a quantity or a price were read by a scanner. */
export const longestNumber = 7

/** So soon after a key a scanner goes on writing, whatever is pressed on the screen meanwhile. */
export const isReading = (sinceKeyMs: number): boolean => sinceKeyMs < 80

/** No hand types so fast, key after key. */
const fastestHandMs = 40

/**
 * The code that fell into somebody's sentence; "" when all of it was typed. A printed barcode is known by its check digit.
 * For a shop's own code there is one sign alone: that its keys came in no time.
 */
export function codeInWords(words: string, keys: string, ms: number): string {
  const [figures = ''] = /\d+$/.exec(words) ?? []
  const barcode = validBarcode(figures) || barcodeAtEnd(figures)
  if (barcode) return barcode
  const isCode = keys.length > 3 && /^\S*\d\S*$/.test(keys)
  return isCode && ms < fastestHandMs * (keys.length - 1) ? keys : ''
}

/** A shop's own code may be as short as the number that a field waits for: no hand writes one in no time. */
export const ownCode = (keys: string, ms: number): string =>
  keys.length <= longestNumber && /^\d+$/.test(keys) ? codeInWords('', keys, ms) : ''

/** Phone numbers with their country begin so, and no product's code does. */
const phone = /^55/

/** What people write in one go, too: an e-mail, a document, a phone number. */
const isSomebodys = (keys: string): boolean =>
  keys.includes('@') || isValidCpfCnpj(keys) || (!/\p{L}/u.test(keys) && /^\d{10,11}$/.test(digitsOf(keys)))

/** What a field waits for: codes, words, a number such as a tax code, or figures as long as a code (a PIN, a phone). */
export type Expected = 'codes' | 'words' | 'number' | 'figures'

/** Goods that are sold in Brazil. One in ten of other long numbers looks like a barcode, too. */
const brazilian = /^(789|790)\d{10}$/

/**
 * The code among keys that came without a rest and ended with Enter; "" when a hand wrote them. A printed barcode is known
 * by its check digit, and however slowly it comes, where codes are expected or if it begins as barcodes do here: a hand
 * writes state registrations, too. The others are known by their speed alone, which says little where figures are expected.
 */
export function codeAmongKeys(keys: string, { ms, expected }: { ms: number; expected: Expected }): string {
  // One invoice's key in ten ends like a printed barcode.
  if (expected === 'codes' && isAccessKey(keys)) return keys
  if (isSomebodys(keys)) return ''
  const [figures = ''] = /\d+$/.exec(keys) ?? []
  const byHand = ms >= fastestHandMs * (keys.length - 1)
  const printed = barcodeAtEnd(figures) || (/^\d{12,13}$/.test(figures) && validBarcode(figures)) || ''
  const isCode = expected === 'codes' || !byHand || brazilian.test(printed)
  if (printed && isCode && !phone.test(printed)) return printed
  if (expected === 'figures' || byHand) return ''
  if (expected === 'number') return validBarcode(keys)
  return keys.length >= shortestCode && /^\S*\d\S*$/.test(keys) ? keys : ''
}
