import { foldSearchText } from '../text'

/* The keys by which codes and names are compared. The database knows the same functions, so that an index,
   a trigger and the program can never disagree on what "the same code" is. */

const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** SKU and scale codes are numbers to people: "00123" and "123" are one code. A barcode keeps its zeros. */
export function productCodeKey(value: unknown, field: unknown): string {
  const text = asText(value).trim().toUpperCase()
  const numeric = field === 'scale_code' || field === 'sku'
  return numeric && /^\d+$/.test(text) ? text.replace(/^0+(?=\d)/, '') : text
}

/** A barcode however it was typed: "789-1000.0001-4" is "789100000014". */
export function barcodeKey(value: unknown): string {
  const clean = asText(value)
    .replace(/[\u0000-\u001f\u007f]/g, '')
    .trim()
  const compact = clean.replace(/[^A-Za-z0-9]/g, '')
  return (compact.length >= 4 ? compact : clean).toUpperCase()
}

export function productNameKey(value: unknown): string {
  return foldSearchText(value)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

/** Sorts "Item 2" before "Item 10". */
export function naturalKey(value: unknown): string {
  return foldSearchText(value)
    .replace(/\d+/g, run => run.replace(/^0+(?=\d)/, '').padStart(24, '0'))
    .replace(/\s+/g, ' ')
}
