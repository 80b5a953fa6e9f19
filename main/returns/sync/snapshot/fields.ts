import { type Fields, numberOf, textOf } from '../../../../common/fields'

/* Rows of the cloud bear the names of columns or of the program's own records, whoever wrote them. */

const bothNames = new Map<string, string[]>()

function namesOf(name: string): string[] {
  let both = bothNames.get(name)
  if (!both) {
    both = [name, name.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())]
    bothNames.set(name, both)
  }
  return both
}

function firstIn(row: Fields, names: readonly string[]): unknown {
  for (const name of names)
    for (const field of namesOf(name)) if (typeof row[field] !== 'object' && textOf(row[field])) return row[field]
  return undefined
}

/** The first text that is there. */
export const textIn = (row: Fields, ...names: string[]): string => textOf(firstIn(row, names))

/** The first number that is there; null for none. */
export function numberIn(row: Fields, ...names: string[]): number | null {
  const found = firstIn(row, names)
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
