import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type JsonRecord, storedRecord } from '../../common/json'
import { now } from '../frame/clock'
import { quietly } from '../frame/quietly'
import { state } from '../frame/state'
import { writeWhole } from '../frame/whole-file'

const path = () => join(state.desktop.folder('userData'), 'v653-system-state.json')

/** What the older operations remember on this computer, whatever company is open; empty when it cannot be read. */
export function readSystemState(): JsonRecord {
  try {
    return storedRecord(readFileSync(path(), 'utf8'))
  } catch {
    return {}
  }
}

export function writeSystemState(patch: JsonRecord): JsonRecord {
  const changed = { ...readSystemState(), ...patch, updatedAt: now() }
  quietly('Estado das operações antigas', () => writeWhole(path(), JSON.stringify(changed, null, 2)))
  return changed
}
