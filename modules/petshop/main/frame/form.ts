import { type Fields, idOf, isSet, textOf } from '../../../../common/fields'

/** How a column is read from a form: a text of at most so many letters, or anything else. */
type Readers<Row> = { readonly [Column in keyof Row]?: number | ((value: unknown) => Row[Column]) }

const asThePageWritesIt = (column: string) => column.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())

/** A field under the page's name or the column's: "birthDate" or "birth_date". An edited row often carries both. */
export function given(form: Fields, column: string): unknown {
  const typed = form[asThePageWritesIt(column)]
  return typed === undefined ? form[column] : typed
}

export const shortened = (value: unknown, longest: number): string => textOf(value).slice(0, longest).trim()

/** Half of what a veterinarian or a contract says would be something else. `what` begins the refusal: "O texto passa". */
export function wholeText(typed: unknown, longest: number, what: string): string {
  const text = textOf(typed)
  if (text.length > longest)
    throw new Error(`${what} de ${longest.toLocaleString('pt-BR')} caracteres. Encurte o texto e salve de novo.`)
  return text
}

/** The columns that a form fills. A stored record keeps whatever the form leaves out; a new one begins with nothing. */
export function readForm<Row>(form: Fields, readers: Readers<Row>, stored: Row | undefined): Partial<Row> {
  const row: Partial<Row> = {}
  for (const column of Object.keys(readers) as (keyof Row & string)[]) {
    const value = given(form, column)
    if (value === undefined && stored) continue
    const reader = readers[column]!
    row[column] = typeof reader === 'number' ? (shortened(value, reader) as Row[typeof column]) : reader(value)
  }
  return row
}

export const flagOf = (value: unknown): number => Number(isSet(value))

/** Whoever says nothing means somebody who comes here. */
export const activeOf = (value: unknown): number => Number(!(value === false || value === 0 || value === '0'))

/** Another record; none is no record with the number 0. */
export const referenceOf = (value: unknown): number | null => idOf(value) || null
