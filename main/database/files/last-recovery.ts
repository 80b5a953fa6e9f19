import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { writeWhole } from '../../frame/whole-file'
import type { RecoveryResult } from './recovery'

const recordPath = (home: string): string => join(home, 'last-automatic-io-recovery.json')

export const noteRecovery = (home: string, recovery: RecoveryResult, told = false): void =>
  writeWhole(recordPath(home), JSON.stringify({ ...recovery, told }, null, 2))

/** What nobody has read yet: whoever waits long for a repair ends the program before its window is there. */
export function untoldRecovery(home: string): RecoveryResult | null {
  try {
    const { told, ...recovery } = JSON.parse(readFileSync(recordPath(home), 'utf8'))
    return told === false ? recovery : null
  } catch {
    return null
  }
}
