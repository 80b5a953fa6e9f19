import type { Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'

/**
 * What a record is called on paper: "PET-20260731-1234567", its day and the last digits of the moment. Another till may
 * have used that moment, or this one before its clock was put back: then the next number is taken.
 */
export function freeNumber(table: Table, column: string, prefix: string, digits = 7): string {
  const day = now().slice(0, 10).replaceAll('-', '')
  const taken = statement(state.db, `SELECT 1 FROM ${table.name} WHERE ${column} = ?`)
  for (let moment = Date.now(); ; moment++) {
    const number = `${prefix}-${day}-${String(moment).slice(-digits)}`
    if (!taken.get(number)) return number
  }
}
