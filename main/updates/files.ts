import { appendFileSync, closeSync, mkdirSync, openSync, readSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { state } from '../frame/state'

/** Where updates keep their downloads and scripts. */
export function autoUpdateDirectory(): string {
  const folder = join(state.desktop.folder('userData'), 'auto-updates')
  mkdirSync(folder, { recursive: true })
  return folder
}

export function updateLog(text: string): void {
  try {
    appendFileSync(join(state.desktop.folder('userData'), 'auto-update.log'), `${new Date().toISOString()} ${text}\n`)
  } catch {
    // Nothing depends on the diary.
  }
}

export const smallestProgram = 102_400

/** Whether a file can be a Windows program at all. A download that broke off is none. */
export function installerLooksValid(path: string): boolean {
  try {
    const file = statSync(path)
    if (!file.isFile() || file.size < smallestProgram) return false
    const head = Buffer.alloc(2)
    const open = openSync(path, 'r')
    try {
      return readSync(open, head, 0, 2, 0) === 2 && head.toString('latin1') === 'MZ'
    } finally {
      closeSync(open)
    }
  } catch {
    return false
  }
}
