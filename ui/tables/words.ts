import { textOf } from '../../common/fields'
import type { RestaurantTable } from '../../main/tables/types'

type Named = Partial<Pick<RestaurantTable, 'id' | 'code' | 'name'>>

export const tableNameOf = ({ id, code, name }: Named): string =>
  textOf(name) || `Mesa ${textOf(code) || id || ''}`.trim()

/** Guests sit there, or something stands on it. */
export const isServed = ({ status, item_count }: { status: string; item_count: number }): boolean =>
  status !== 'available' || item_count > 0

const minute = 60_000

export const minutesOpen = (openedAt: unknown, now: number): number =>
  Math.max(0, Math.floor((now - Date.parse(textOf(openedAt))) / minute)) || 0

/** "25 min", "1 h 10 min". */
export function openDurationLabel(openedAt: unknown, now: number): string {
  const minutes = minutesOpen(openedAt, now)
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  return [hours && `${hours} h`, (rest || !hours) && `${rest} min`].filter(Boolean).join(' ')
}

/** Where the till opens a table; "part" is for one guest who pays his share. */
export type TableAction = 'add' | 'pay' | 'part'

export function tillAddress(table: Named & { id: number }, action: TableAction): string {
  const named = new URLSearchParams({ table: String(table.id), tableName: tableNameOf(table), action })
  return `/pdv?${named}`
}
