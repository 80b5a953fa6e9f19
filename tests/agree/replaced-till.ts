import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { ritaPin } from '../shop'
import { cancel, correct } from './actions/selling'
import { type Place, scrapped } from './books'
import type { Day } from './day'
import { rest } from './rest'

type Copy = { folder: string; fileName: string }

/** At noon a computer is dead. Another one gets its last copy, and stands in its place from then on. */
export async function replaceTill(day: Day): Promise<void> {
  const at: Place = day.draw.one([1, 2])
  await rest(day)
  await day.openAgain(at)
  const copy = await copyOf(day, at)
  await changeSales(day, at)
  await rest(day)
  stop(day, at)
  await putInPlace(day, at, copy)
  await rest(day)
}

export async function die(day: Day, at: Place): Promise<Copy> {
  const copy = await copyOf(day, at)
  stop(day, at)
  return copy
}

async function copyOf(day: Day, at: Place): Promise<Copy> {
  const { createLocalBackup, backupDirectory } = day.till(at).modules
  return { ...(await createLocalBackup('manual', false)), folder: backupDirectory() }
}

function stop(day: Day, at: Place): void {
  day.till(at).stop()
  day.tell(at, 'morre')
}

/**
 * Of this the copy knows nothing. A cancelled sale is cancelled here as well. With other goods it stays the dead computer's,
 * and the drawer here has what was paid at first.
 */
async function changeSales(day: Day, at: Place): Promise<void> {
  const { books, draw, sharesSales } = day
  for (let left = draw.below(4); left > 0; left--) {
    const before = books.soldAt(at).map(sale => ({ sale, lines: sale.lines, cash: sale.cash }))
    const change = sharesSales ? draw.one([cancel, correct]) : correct
    day.tell(at, `depois da cópia: ${await change(day, at)}`)
    for (const { sale, lines, cash } of before) {
      if (sale.lines === lines) continue
      books.pay(at, cash - sale.cash)
      sale.at = scrapped
    }
  }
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
