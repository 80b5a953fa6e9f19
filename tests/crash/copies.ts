/*
 * Makes the same manual copy again and again, kills the program at shifting moments and then reads
 * the file at the first copy's path. Each round begins with a fresh start, whose login raises the
 * count by which an old copy and a new one differ. A file that shows neither count is complained
 * of, and so is an answered copy that is not there.
 */
import { readdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { PdvDatabase } from '../../main/database/connection'
import { readSqliteFile, validateSqliteFileIntegrity } from '../../main/database/files/sqlite-file'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const copied = { type: 'manual', cloud: false }

/** Each login is written down, so a copy tells by their number when it was made. */
const logins = (db: PdvDatabase) => db.prepare<[], number>('SELECT COUNT(*) FROM operator_sessions').pluck().get()!

/** The day's copy is the last whole one, and nothing half-written stays beside it. */
export async function killWhileCopying(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  const shop = databaseOf(folder)
  let { main, line } = await startAndLogIn(env)
  const outcomes = { before: 0, after: 0 }
  try {
    const begun = performance.now()
    const { filePath } = await line.invoke('backup:create', copied)
    let usual = performance.now() - begun
    let last = logins(shop)
    for (let kill = 1; kill <= kills; kill++) {
      main.process.kill('SIGKILL')
      ;({ main, line } = await startAndLogIn(env))
      const now = logins(shop)
      const answered = await killWithin(main, () => line.invoke('backup:create', copied), usual)
      const found = look(filePath)
      const there = found === now
      outcomes[there ? 'after' : 'before']++
      // A new copy shortens the next wait and an old one lengthens it, from 100 to 85 or 115, so
      // the kills stay close to the moment of change.
      usual *= there ? 0.85 : 1.15
      if (!there && found !== last) complain(`copy ${kill}: ${found} instead of ${last} or ${now}`)
      if (answered && !there) complain(`copy ${kill}: was answered and is not there`)
      // What lies on disk is the next round's old copy: if 5 survives a round with 6 logins, the
      // next one accepts 5 or 7.
      last = Number(found)
    }
    ;({ main, line } = await startAndLogIn(env))
    await line.invoke('backup:create', copied)
    const halves = readdirSync(dirname(filePath)).filter(name => !name.endsWith('.db'))
    if (halves.length) complain(`Half copies are left: ${halves}`)
  } finally {
    shop.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}

function look(file: string): number | string {
  try {
    // This throws before anything is counted, and the text made from the error equals no number,
    // so a damaged file passes neither as old nor as new.
    validateSqliteFileIntegrity(file)
    return readSqliteFile(file, logins)
  } catch (error) {
    return `a damaged one (${error})`
  }
}
