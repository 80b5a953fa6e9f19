import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { failureCode } from '../../frame/failure'
import { state } from '../../frame/state'

/** Whether the file itself, or the disk below it, could not be read. What a statement refuses is no damage. */
export const isDamage = (error: unknown): boolean => /^SQLITE_(CORRUPT|NOTADB|IOERR)/.test(failureCode(error))

const notePath = (database: string): string => `${database}.damaged`

/** Remembers beside the open database that a part of it could not be read; its next opening repairs it. */
export function noteDamage(error: unknown): void {
  if (!isDamage(error) || !state.databasePath) return
  try {
    writeFileSync(notePath(state.databasePath), new Date().toISOString())
  } catch {
    // A disk that takes no note either is found out at the opening itself.
  }
}

export const hasDamageNote = (database: string): boolean => existsSync(notePath(database))

export const forgetDamageNote = (database: string): void => rmSync(notePath(database), { force: true })
