import { type Fields, numberOf, textOf } from '../../../../common/fields'

/* Rows of the cloud bear the names of columns or of the program's own records, whoever wrote them. */

const camel = (name: string): string => name.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())
const valuesOf = (row: Fields, names: readonly string[]): unknown[] =>
  names.flatMap(name => [row[name], row[camel(name)]])

/** The first text that is there. */
export const textIn = (row: Fields, ...names: string[]): string =>
  valuesOf(row, names)
    .filter(value => typeof value !== 'object')
    .map(textOf)
    .find(Boolean) ?? ''

/** The first number that is there; null for none. */
export function numberIn(row: Fields, ...names: string[]): number | null {
  const found = valuesOf(row, names).find(value => textOf(value) !== '')
  return found === undefined ? null : numberOf(found)
}

export const identityOf = (row: Fields, ownName: string): string => textIn(row, 'sync_uuid', ownName)

/** Where a record was made. */
export const originOf = (row: Fields) => ({
  work_shift: textIn(row, 'work_shift'),
  origin_device_fingerprint: textIn(row, 'origin_device_fingerprint', 'source_device_id'),
  origin_device_name: textIn(row, 'origin_device_name'),
  origin_register_code: textIn(row, 'origin_register_code'),
})

/** It agrees with the cloud as of this moment. */
export const syncedAt = (stamp: string) => ({ sync_status: 'synced', sync_error: '', synced_at: stamp })
