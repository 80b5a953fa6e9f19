import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { ritaPin } from '../shop'
import { type Place, sumOf } from './books'
import type { Day } from './day'
import { rest } from './rest'

/** At noon a computer is dead. Another one gets the copy that it had just made, and stands in its place from then on. */
export async function replaceTill(day: Day): Promise<void> {
  const at: Place = day.draw.one([1, 2])
  await rest(day)
  const { books, company } = day
  const old = day.till(at)
  const { fileName } = await old.modules.createLocalBackup('manual', false)
  const folder = old.modules.backupDirectory()
  const closed = old.db.prepare<[], number>("SELECT id FROM cash_sessions WHERE status <> 'open'").pluck().all()
  // What it had closed stays among its own registers.
  books.pay(at, -sumOf(closed.map(id => old.modules.cashSessionSummary(id)!.drawerExpected)))
  old.stop()

  const fresh = await company.join()
  company.computers.splice(at, 1, company.computers.pop()!)
  const { devices } = company.account
  devices.push(...devices.splice(at, 1, devices.pop()!))
  fresh.login(ritaPin)
  const place = fresh.modules.backupDirectory()
  mkdirSync(place, { recursive: true })
  copyFileSync(join(folder, fileName), join(place, fileName))
  await fresh.invoke('backup:restore', { pin: ritaPin, backupId: fileName, replacesRegister: true })
  await day.restart(at)
  day.tell(at, 'é outro computador, com a cópia do antigo')
  await rest(day)
}
