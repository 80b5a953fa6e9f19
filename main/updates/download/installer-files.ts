import { createHash } from 'node:crypto'
import { createReadStream, lstatSync, readdirSync, realpathSync, rmSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { pipeline } from 'node:stream/promises'

/** Reads the file piece by piece, while the till goes on. */
export async function sha256File(path: string): Promise<string> {
  const hash = createHash('sha256')
  await pipeline(createReadStream(path), hash)
  return hash.digest('hex')
}

const same = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase()

/**
 * Whether a file lies directly in the folder itself, not behind a link in it. The folder may lie behind one: whole profiles
 * are moved to a larger disk. Nothing else is ever deleted for an update.
 */
export function cacheFile(folder: string, path: string): boolean {
  try {
    return same(realpathSync(dirname(path)), realpathSync(folder)) && lstatSync(path).isFile()
  } catch {
    return false
  }
}

/** Older ones, and what a killed program had begun to load. */
export function cleanupInstallers(folder: string, keep: string): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    if (
      !/^QuorvoOnline-Setup-.*\.exe(\.part)?$/i.test(name) ||
      same(resolve(path), resolve(keep)) ||
      !cacheFile(folder, path)
    )
      continue
    try {
      rmSync(path)
    } catch {
      // Somebody has it open; after the next download.
    }
  }
}
