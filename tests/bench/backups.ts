/*
 * Times two kinds of backup, one kept on this computer and one that also goes to the cloud, while
 * the bystander's thread keeps asking for small things. The work is started without waiting for
 * it, so that its promise can go to longestWait first and only then be awaited. The local kind is
 * held against a bare copy of the same database.
 */
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { copyFile, open, rm } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'

/** The shop copies itself while it sells, and packs and sends the copy to the cloud. */
export async function measureBackups(line: Line, other: Bystander, db: Db): Promise<void> {
  heading('A copy of the whole company')
  const copy = () => line.invoke('backup:create', { type: 'manual', cloud: false })
  const floor = await time(3, () => copyAndHash(db.name))
  const made = time(3, copy)
  const besideCopy = other.longestWait(made)
  note({ name: 'backup:create', ms: await made, floor, limit: { ratio: 3 } })
  note({ name: 'Longest wait of a request meanwhile', ms: await besideCopy, limit: { ms: 50 } })

  const begun = performance.now()
  const sent = line.invoke('backup:create', { type: 'manual', cloud: true })
  const besideSending = other.longestWait(sent)
  const listed = time(10, () => other.invoke('backup:list', { cloud: false }))
  note({ name: 'The copies on this computer, listed meanwhile', ms: await listed, limit: { ms: 200 } })
  // An error of the cloud comes back as cloudError in the answer, not as a failure; without one
  // the name reads "sent".
  const { cloudError = 'sent' } = await sent
  note({ name: `Copied, packed and ${cloudError === 'sent' ? cloudError : 'refused'}`, ms: performance.now() - begun })
  note({ name: 'Longest wait of a request meanwhile', ms: await besideSending, limit: { ms: 50 } })
}

async function copyAndHash(file: string): Promise<void> {
  const target = `${file}.floor`
  await copyFile(file, target)
  const written = await open(target, 'r+')
  // Without the sync the copy might still be only in the system's memory, and the floor would be
  // too low.
  await written.sync()
  await written.close()
  await pipeline(createReadStream(target), createHash('sha256'))
  await rm(target)
}
