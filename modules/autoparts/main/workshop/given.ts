import type { Fields } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { FieldRefused } from '../../../../main/frame/field-refusal'
import { state } from '../../../../main/frame/state'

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
