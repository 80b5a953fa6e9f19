import { state } from '../frame/state'
import type { Table } from './schema/table'
import { statement } from './statements'

/** "OS-20261223-000007": the seventh of them all, with the day in UTC on which it was written. */
export function nextNumber({ name }: Table, prefix: string, stamp: string): string {
  const last = statement<number>(state.db, `SELECT COALESCE(MAX(id), 0) FROM ${name}`).pluck().get()!
  return `${prefix}-${stamp.slice(0, 10).replaceAll('-', '')}-${String(last + 1).padStart(6, '0')}`
}
