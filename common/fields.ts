import { parsed } from './json'

/**
 * A record as it travels: columns of the database, a line of the cart, an answer of the cloud. Often incomplete,
 * sometimes text where a number is meant, so every field is read through the functions below.
 */
export type Fields = { readonly [field: string]: unknown }

/** A number as people write it: "2,5" or "1.234,56"; of two different marks the last stands before the decimals. */
export function writtenNumber(text: string): number {
  const comma = text.lastIndexOf(',') > text.lastIndexOf('.')
  return Number(comma ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', ''))
}

/** The number of a field; 0 when it is missing or no number. */
export function numberOf(value: unknown): number {
  const number = typeof value === 'string' ? writtenNumber(value) : Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}

export const positive = (value: unknown): number => Math.max(0, numberOf(value))

export const isSet = (flag: unknown): boolean => flag === true || Number(flag ?? 0) === 1

export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value).trim())

/** The id of a stored row; 0 for none. */
export const idOf = (value: unknown): number => Math.trunc(positive(value))

export function listOf(value: unknown): Fields[] {
  const list = typeof value === 'string' ? parsed(value) : value
  return Array.isArray(list) ? list.filter(entry => entry && typeof entry === 'object') : []
}
