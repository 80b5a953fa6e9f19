import { typingPlaces } from '../words/focus'
import type { Expected } from './codes'

export type TextField = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** The field that an element is, if keys write something there. Of an open list its options have the focus. */
export function fieldOf(place: EventTarget | null): TextField | null {
  const field = place instanceof Element ? (place.closest('select') ?? place) : null
  return field?.matches(`:is(${typingPlaces}):not([readonly], [type="checkbox"], [type="radio"], [type="file"])`)
    ? (field as TextField)
    : null
}

/** Searches, and whatever holds a code: a barcode, a serial number, an invoice's key, a voucher. */
export const codeFields = 'input[enterkeyhint="search"], [role="combobox"], [data-search-place], [data-codes]'

/** Whatever a CPF or CNPJ is written into. */
export const documentFields = '[data-document]'

export const isNumber = (field: TextField): boolean => field.matches('[inputmode="decimal"], [type="number"]')

/** A tax code. A PIN and a postcode are as long as a short barcode. */
const number = '[inputmode="numeric"]:not([type="password"], [name*="zip" i])'
/** A phone number, an e-mail, a PIN, a date. */
const figures = '[inputmode]:not([inputmode="decimal"]), [type]:not([type="text"], [type="number"])'

export function expectedIn(field: TextField): Expected {
  if (field.matches(codeFields)) return 'codes'
  // A company's document may have letters, as codes do: they are told apart by how fast they come.
  if (field.matches(`select, textarea, ${documentFields}`)) return 'words'
  return field.matches(number) ? 'number' : field.matches(figures) ? 'figures' : 'words'
}

/** A short code makes the year 55 of a date, or 900011. The oldest customers were born after 1900. */
export const isOddDate = (field: TextField): boolean =>
  field.matches('[type="date"], [type="month"]') && field.value !== '' && !/^(19|20|21)\d\d-/.test(field.value)

/** What stood in a field, and where the cursor was. */
export type Before = { field: TextField; text: string; from: number | null; to: number | null }

export function asItIs(field: TextField): Before {
  const [from, to] = field instanceof HTMLSelectElement ? [null, null] : [field.selectionStart, field.selectionEnd]
  return { field, text: field.value, from, to }
}

/** Takes a code out again. The next key is for what stood there, or was typed right before the code. */
export function giveBack({ field, text, from, to }: Before, code: string): void {
  if (!field.isConnected) return
  write(field, (field.value.endsWith(code) && field.value.slice(0, -code.length)) || text)
  if (from !== null && field.value === text && !(field instanceof HTMLSelectElement)) field.setSelectionRange(from, to)
}

/** As if somebody had typed it: the page's forms hear of a value by that alone. */
export function write(field: TextField, text: string): void {
  // Of a date that is only begun there is no value to compare.
  if (field.value === text && !field.validity.badInput) return
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!.set!.call(field, text)
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}
