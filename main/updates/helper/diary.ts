import { appendFileSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { type JsonRecord, storedRecord } from '../../../common/json'
import { writeWhole } from '../../frame/whole-file'
import type { PendingUpdateMarker } from '../records'
import type { HelperPayload } from './payload'

/** Nothing depends on the helper's log. */
export function appendLog(file: string, text: string): void {
  try {
    mkdirSync(dirname(file), { recursive: true })
    appendFileSync(file, `${new Date().toISOString()} ${text}\r\n`)
  } catch {
    // The update goes on without it.
  }
}

export function readMarker(path: string): PendingUpdateMarker & JsonRecord {
  try {
    return storedRecord(readFileSync(path, 'utf8'))
  } catch {
    return {}
  }
}

/** The program gave this attempt up, or has begun another one: whatever this helper did now, nobody would expect it. */
export class GivenUp extends Error {}

export function assertWanted({ markerPath, attemptId }: HelperPayload): void {
  const { attemptId: current, phase = '' } = readMarker(markerPath)
  if (current && current !== attemptId) throw new GivenUp('outra tentativa começou')
  if (['failed', 'cancelled', 'staged'].includes(phase)) throw new GivenUp('o PDV interrompeu esta tentativa')
}

/** Notes how far the update came, beside what the program has noted. */
export async function writeMarker(payload: HelperPayload, step: PendingUpdateMarker & JsonRecord): Promise<void> {
  assertWanted(payload)
  const { markerPath } = payload
  const marker = { ...readMarker(markerPath), ...step, updatedAt: new Date().toISOString() }
  for (let tries = 1; ; tries++) {
    try {
      writeWhole(markerPath, JSON.stringify(marker, null, 2))
      return
    } catch (error) {
      // On Windows a file that somebody reads at this moment cannot be replaced.
      if (tries === 10) throw error
      await pause(50)
    }
  }
}
