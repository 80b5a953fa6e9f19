import { appendFileSync, closeSync, openSync, readSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { state } from './state'

const largestLog = 2 * 1024 * 1024
const keptTail = 384 * 1024
const lastWritten = new Map<string, number>()
const dayMs = 86_400_000
let sizeCheckedAt = Number.NEGATIVE_INFINITY

export const runtimeLogPath = (): string => join(state.desktop.folder('userData'), 'runtime-recovery.log')

/** The diagnostic file of the main process. It never fails its caller, floods the disk or grows without bound. */
export function appendRuntimeLog(text: unknown): void {
  try {
    const entry = String(text ?? '').trim()
    if (!entry || repeated(entry)) return
    const path = runtimeLogPath()
    // Some programs are never closed, and some clocks are put back.
    if (Math.abs(Date.now() - sizeCheckedAt) > dayMs) {
      sizeCheckedAt = Date.now()
      trimToWholeEntries(path)
    }
    appendFileSync(path, `${new Date().toISOString()} ${entry}\n`)
  } catch {
    // A log that cannot be written must not stop the work that it tells about.
  }
}

function repeated(entry: string): boolean {
  const at = Date.now()
  const window = /^foto não preparada para o catálogo:/i.test(entry) ? 300_000 : 10_000
  if (at - (lastWritten.get(entry) ?? Number.NEGATIVE_INFINITY) < window) return true
  lastWritten.set(entry, at)
  if (lastWritten.size > 500)
    for (const [text, written] of lastWritten) if (at - written > 3_600_000) lastWritten.delete(text)
  return false
}

function trimToWholeEntries(path: string): void {
  const tail = oversizedTail(path)
  if (tail) writeFileSync(path, tail.subarray(tail.indexOf(10) + 1))
}

/** The last part of a log that has grown too large; null when it has not. */
export function oversizedTail(path: string): Buffer | null {
  const found = statSync(path, { throwIfNoEntry: false })
  if (!found?.isFile() || found.size <= largestLog) return null
  const tail = Buffer.alloc(keptTail)
  const file = openSync(path, 'r')
  try {
    readSync(file, tail, 0, keptTail, found.size - keptTail)
  } finally {
    closeSync(file)
  }
  return tail
}
