import { statfsSync } from 'node:fs'
import { Failure } from './failure'

/** What the shop needs to go on selling once the file is there. */
export const roomToSell = 64 * 1024 * 1024

/** Some disks of a network don't say how large they are. */
export function roomIn(folder: string): number {
  const { blocks, bavail, bsize } = statfsSync(folder)
  return blocks ? bavail * bsize : Number.POSITIVE_INFINITY
}

/** A large file that fills the disk would have the sales of that moment fail. */
export function assertRoom(folder: string, bytes: number): void {
  if (roomIn(folder) < bytes + roomToSell)
    throw new Failure('ENOSPC', 'O disco deste computador está cheio. Libere espaço e tente de novo.')
}
