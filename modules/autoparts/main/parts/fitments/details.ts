/*
 * Turns the fields of a fitment form into column values ready to store. One table pairs each field
 * with its column and its converter, and the types, the column list and the conversion are all
 * derived from it, so a new entry there also reaches the copying of fitments.
 */
import { type Fields, textOf } from '../../../../../common/fields'
import { jsonText, shortText, wholeNumber } from '../../../common/values'
import type { FitmentRow } from '../../records'

/**
 * Matched exactly; any other text, or none, is stored as `confirmed`.
 */
const knownStates = ['confirmed', 'check', 'incompatible']

/** What a fitment says besides its part and its vehicle: the column of each field of a form, and how it is stored. */
const fields = {
  position: ['position', (value: unknown) => shortText(value, 80)],
  notes: ['notes', (value: unknown) => shortText(value, 1000)],
  engine: ['engine', (value: unknown) => shortText(value, 80)],
  fuel: ['fuel', (value: unknown) => shortText(value, 80)],
  transmission: ['transmission', (value: unknown) => shortText(value, 80)],
  doors: ['doors', wholeNumber],
  traction: ['traction', (value: unknown) => shortText(value, 40)],
  chassisStart: ['chassis_start', (value: unknown) => shortText(value, 50).toUpperCase()],
  chassisEnd: ['chassis_end', (value: unknown) => shortText(value, 50).toUpperCase()],
  features: ['features_json', (value: unknown) => jsonText(value)],
  restrictions: ['restrictions', (value: unknown) => shortText(value, 1000)],
  compatibilityStatus: [
    'compatibility_status',
    (value: unknown) => knownStates.find(known => known === textOf(value)) ?? 'confirmed',
  ],
} as const

export type FitmentField = keyof typeof fields
/**
 * `as const` keeps the column names as literals, which makes this a union of them and not plain
 * `string`.
 */
export type DetailColumn = (typeof fields)[FitmentField][0]
export type FitmentDetails = Pick<FitmentRow, DetailColumn>

const names = Object.keys(fields) as FitmentField[]

export const detailColumns: readonly DetailColumn[] = names.map(name => fields[name][0])

/**
 * Gives every column, even for fields that the form lacks: their converters receive `undefined`.
 * To touch only what was changed, pick columns with `columnsOf`.
 */
export const fitmentDetails = (form: Fields): FitmentDetails =>
  Object.fromEntries(names.map(name => [fields[name][0], fields[name][1](form[name])])) as FitmentDetails

/** The columns of the fields that a form names as changed. */
export const columnsOf = (changed: readonly unknown[]): DetailColumn[] =>
  names.filter(name => changed.includes(name)).map(name => fields[name][0])
