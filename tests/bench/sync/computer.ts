import { mkdirSync } from 'node:fs'
import type { Db } from '../../../main/database/connection'
import { ownerPin } from '../../example-shop/record'
import { type Line, openLine, startBuilt } from '../../program/line'
import { type Bystander, openBystander } from '../bystander'
import { databaseOf } from '../database'

/** One computer of the company: what its page may ask, somebody else who asks for small things, and its database. */
export type Computer = { line: Line; other: Bystander; db: Db }

/** A new computer signs in to the company, and its first person gets in when the whole copy is there. */
export async function openTill(env: NodeJS.ProcessEnv, folder: string, email: string) {
  mkdirSync(folder, { recursive: true })
  const { process, address } = await startBuilt('main', [], { ...env, XDG_CONFIG_HOME: folder, APPDATA: folder })
  const end = () => process.kill('SIGKILL')
  try {
    const [line, other] = [await openLine(address), await openBystander(address)]
    await line.invoke('auth:login', { email, password: 'loja1234' })
    // As the page does that asks for the PIN: with it the company begins to arrive.
    await line.invoke('sync:network-state', { online: true })
    const begun = performance.now()
    await line.invoke('operator:login', { pin: ownerPin })
    const firstCopyMs = performance.now() - begun
    const till: Computer = { line, other, db: await databaseOf(line, folder) }
    await line.invoke('cash:open', { openingAmount: 100 })
    return { till, firstCopyMs, end }
  } catch (error) {
    end()
    throw error
  }
}

/** Waits until a computer's database says yes. */
export async function until({ db }: Pick<Computer, 'db'>, condition: string, seconds: number): Promise<void> {
  const asked = db.prepare(`SELECT ${condition}`).pluck()
  for (const end = Date.now() + seconds * 1000; !asked.get(); await new Promise(next => setTimeout(next, 100)))
    if (Date.now() > end) throw new Error(`Not within ${seconds} s: ${condition}`)
}
