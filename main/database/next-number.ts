import { state } from '../frame/state'
import type { Table } from './schema/table'
import { lastId } from './write-row'

/** "OS-20261223-000007": the seventh of them all, with the day in UTC on which it was written. */
export const nextNumber = (table: Table, prefix: string, stamp: string): string =>
  `${prefix}-${stamp.slice(0, 10).replaceAll('-', '')}-${String(lastId(state.db, table) + 1).padStart(6, '0')}`
