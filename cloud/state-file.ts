/*
 * Keeps the whole state as one JSON file. JSON knows no Map or Set, so `pack` and `unpack` must
 * stay mirror images, or a loaded state loses its collections.
 */
import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { deliveredBefore } from './ledger/site-orders'
import { emptyState, type State } from './state'

export function readState(file: string): State {
  let text: string
  try {
    text = readFileSync(file, 'utf8')
  } catch (error) {
    // Only a missing file means a new beginning. Any other read error is thrown, since an empty
    // state would later be saved over the real one.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return emptyState()
    throw error
  }
  try {
    const state: State = { ...emptyState(), ...JSON.parse(text, unpack) }
    // A file of an earlier version lacks some of it.
    for (const company of state.companies) {
      company.fiscal.notes ??= new Map()
      company.shelves ??= new Map()
      company.replica ??= null
      company.saleRevision ??= 0
      if (company.store) company.store.neverTaken ??= deliveredBefore(company.store)
    }
    return state
  } catch {
    throw new Error(`The state file ${file} is damaged. Move it away to begin anew.`)
  }
}

/** Whole or not at all: a stop in the middle leaves the last state readable. */
export function writeState(file: string, state: State): void {
  // It lies beside the target, so the rename stays within one file system and replaces the file in
  // one step.
  const next = `${file}.${process.pid}.tmp`
  writeFileSync(next, JSON.stringify(state, pack), { mode: 0o600 })
  renameSync(next, file)
}

const pack = (_: string, value: unknown) => {
  // A Map of a to 1 becomes {"$map":[["a",1]]}. Values inside are visited afterwards, so nested
  // Maps are packed too.
  if (value instanceof Map) return { $map: [...value] }
  if (value instanceof Set) return { $set: [...value] }
  return value
}

const unpack = (_: string, value: unknown) => {
  if (typeof value !== 'object' || value === null) return value
  if ('$map' in value) return new Map(value.$map as [string, unknown][])
  if ('$set' in value) return new Set(value.$set as string[])
  return value
}
