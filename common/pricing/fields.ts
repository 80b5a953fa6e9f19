import { parsed } from '../json'

/**
 * A product, a variant or a cart line as it travels: columns of the database, often incomplete, sometimes text where a
 * number is meant. The pricing rules read every field through the functions below.
 */
export type Fields = { readonly [field: string]: unknown }

/** The number of a field; 0 when it is missing or no number. */
export function numberOf(value: unknown): number {
  const number = typeof value === 'string' ? Number(value.trim().replace(',', '.')) : Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}

export const positive = (value: unknown): number => Math.max(0, numberOf(value))

export const isSet = (flag: unknown): boolean => flag === true || Number(flag ?? 0) === 1

export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value).trim())

export function idOf(value: unknown): number {
  return Math.max(0, Math.trunc(numberOf(value)))
}

/** Catalog prices in cents, never below 0. The smallest step keeps 1.005 from falling to 1.00. */
export const cents = (value: unknown): number => Math.round((positive(value) + 2 ** -52) * 100) / 100

export function decimals(value: number, places: number): number {
  const scale = 10 ** places
  const rounded = Math.round(value * scale) / scale
  return Number.isFinite(rounded) ? rounded + 0 : 0
}

export function listOf(value: unknown): Fields[] {
  const list = typeof value === 'string' ? parsed(value) : value
  return Array.isArray(list) ? list.filter(entry => entry && typeof entry === 'object') : []
}

export function refusal(code: string, message: string): Error {
  return Object.assign(new Error(message), { code })
}
