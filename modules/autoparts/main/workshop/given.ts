import type { Fields } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { holdsTerm } from '../../../../main/database/holds-term'
import type { Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { FieldRefused } from '../../../../main/frame/field-refusal'
import { state } from '../../../../main/frame/state'
import { plateOf } from '../../common/plate'
import { shortText } from '../../common/vehicle'

const nameOf = (column: string) => column.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())

/**
 * Reads a form by the names of its columns: "customerName", or "customer_name" as rows have it. What was not sent stays
 * as it is stored; what was emptied is empty.
 */
export const reader =
  (form: Fields, stored: Fields = {}) =>
  (column: string): unknown => {
    const sent = [form[nameOf(column)], form[column]].filter(value => value !== undefined)
    return sent.length ? (sent.find(value => value !== null) ?? null) : stored[column]
  }

/** The id of a row that is there, or none: what refers to nothing would be refused without a word that helps. */
export function knownId(table: string, id: number, field: string, refusal: string): number | null {
  if (!id) return null
  if (statement(state.db, `SELECT 1 FROM ${table} WHERE id = ?`).get(id)) return id
  throw new FieldRefused(refusal, field)
}

/** "OS-20261223-000007": the seventh of them all, with the day on which it was written. */
export function nextNumber({ name }: Table, prefix: string, stamp: string): string {
  const last = statement<number>(state.db, `SELECT COALESCE(MAX(id), 0) FROM ${name}`).pluck().get()!
  return `${prefix}-${stamp.slice(0, 10).replaceAll('-', '')}-${String(last + 1).padStart(6, '0')}`
}

/** A condition for what somebody types into a search: words of these columns, or a plate with its dash or without. */
export function searched(query: unknown, plate: string, ...columns: string[]) {
  const typed = shortText(query, 140)
  const term = foldSearchText(typed)
  if (!term) return { condition: '', values: {} }
  return {
    condition: `(${holdsTerm(...columns, plate)} OR (@bare <> '' AND instr(replace(${plate}, '-', ''), @bare) > 0))`,
    values: { term, bare: plateOf(typed) },
  }
}
