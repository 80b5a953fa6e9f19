import type { Fields } from '../../common/fields'
import type { Table } from './schema/table'

export type StoredColumns = Record<string, string | number | null>

/**
 * What a row of another computer says about the columns that this one has, as they are stored. A field that it leaves out,
 * or that is no plain value, keeps what stands here.
 */
export function storedColumns(table: Table, row: Fields): StoredColumns {
  const stored: StoredColumns = {}
  for (const [column, definition] of Object.entries(table.columns)) {
    if (column === 'id') continue
    const value = plain(row[column], definition.startsWith('TEXT'))
    if (value === undefined || (value === null && definition.includes('NOT NULL'))) continue
    stored[column] = value
  }
  return stored
}

function plain(value: unknown, isText: boolean): string | number | null | undefined {
  if (value === null) return null
  if (typeof value === 'string' && isText) return value
  if (!['string', 'number', 'boolean'].includes(typeof value)) return undefined
  if (isText) return String(value)
  const number = value === '' ? Number.NaN : Number(value)
  return Number.isFinite(number) ? number : undefined
}

/** Whether a row says anything else than what is stored. When it was written last is no news of its own. */
export const differs = (stored: StoredColumns, wanted: StoredColumns): boolean =>
  Object.entries(wanted).some(([column, value]) => column !== 'updated_at' && stored[column] !== value)
