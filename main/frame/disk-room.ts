import { statfsSync } from 'node:fs'
import { Failure } from './failure'

/** What the shop needs to go on selling once the file is there. */
const reserve = 64 * 1024 * 1024

/** A large file that fills the disk would have the sales of that moment fail. */
export function assertRoom(folder: string, bytes: number): void {
  const { blocks, bavail, bsize } = statfsSync(folder)
  // Some disks of a network don't say how large they are.
  if (blocks && bavail * bsize < bytes + reserve)
    throw new Failure('ENOSPC', 'O disco deste computador está cheio. Libere espaço e tente de novo.')
}
