import { randomUUID } from 'node:crypto'
import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'

/* A file appears whole or not at all: whatever fails on the way leaves the older one, and nothing half-written beside it. */

const besides = (path: string): string => `${path}.${process.pid}-${randomUUID().slice(0, 8)}.tmp`

/** For the program's own small files. It is on the disk before the older one goes, so that a power cut loses neither. */
export function writeWhole(path: string, content: string | Uint8Array, mode?: number): void {
  mkdirSync(dirname(path), { recursive: true })
  const unfinished = besides(path)
  try {
    const file = openSync(unfinished, 'w', mode)
    try {
      writeFileSync(file, content)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    renameSync(unfinished, path)
  } finally {
    rmSync(unfinished, { force: true })
  }
}

/** For what takes a while, while the till goes on: `write` fills a file that takes the place only when it is done. */
export async function replaceWhole<Result>(
  path: string,
  write: (unfinished: string) => Promise<Result>,
): Promise<Result> {
  const unfinished = besides(path)
  try {
    const result = await write(unfinished)
    await rename(unfinished, path)
    return result
  } finally {
    // What went wrong before says more than a file that cannot be removed.
    await rm(unfinished, { force: true }).catch(() => {})
  }
}
