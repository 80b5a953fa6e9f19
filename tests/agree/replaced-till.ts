import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { ritaPin } from '../shop'
import type { Place } from './books'
import type { Day } from './day'
import { rest } from './rest'

type Copy = { folder: string; fileName: string }

/** At noon a computer is dead. Another one gets the copy that it had just made, and stands in its place from then on. */
export async function replaceTill(day: Day): Promise<void> {
  const at: Place = day.draw.one([1, 2])
  await rest(day)
  await putInPlace(day, at, await die(day, at))
  await rest(day)
}

export async function die(day: Day, at: Place): Promise<Copy> {
  const { modules } = day.till(at)
  const copy = { ...(await modules.createLocalBackup('manual', false)), folder: modules.backupDirectory() }
  day.till(at).stop()
  day.tell(at, 'morre')
  return copy
}

export async function putInPlace(day: Day, at: Place, { folder, fileName }: Copy): Promise<void> {
  const { account, computers } = day.company
  const fresh = await day.company.join()
  computers.splice(at, 1, computers.pop()!)
  account.devices.push(...account.devices.splice(at, 1, account.devices.pop()!))
  fresh.login(ritaPin)
  const place = fresh.modules.backupDirectory()
  mkdirSync(place, { recursive: true })
  copyFileSync(join(folder, fileName), join(place, fileName))
  await fresh.invoke('backup:restore', { pin: ritaPin, backupId: fileName, replacesRegister: true })
  await day.restart(at)
  day.tell(at, 'é outro computador, com a cópia do antigo')
}
