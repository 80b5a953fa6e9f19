import { failureCode, messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { inTurns } from '../frame/turns'
import type { Db } from './connection'
import { isDamage, noteDamage } from './files/damage'
import { statement } from './statements'
import { steps } from './steps'

/** Takes every step that the file needs. `db` is the open company's; what could not be done is told. */
export function upgrade(db: Db, tell: (text: string) => void = appendRuntimeLog): void {
  for (const step of steps) {
    if ('later' in step || (step.once !== undefined && doneMark(db, step.name) === step.once)) continue
    const take = () => {
      step.run(db)
      if (step.once !== undefined) markDone(db, step.name, step.once)
    }
    try {
      if (step.alone) take()
      // A power cut leaves a step undone or done and marked.
      else db.transaction(take)()
    } catch (error) {
      if (step.needed || isDamage(error) || failureCode(error) === 'SQLITE_FULL') throw error
      tell(
        `A atualização dos dados não foi concluída (${step.name}: ${messageOf(error)}). Nada foi perdido, e ela será tentada de novo na próxima abertura.`,
      )
    }
  }
}

const doneMark = (db: Db, name: string): string | undefined =>
  statement<{ value: string }>(db, 'SELECT value FROM settings WHERE key = ?').get(name)?.value

const markDone = (db: Db, name: string, mark: string) =>
  statement(db, 'INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(name, mark)

/** The window is there by then, also on a slow computer, and its first questions are answered. */
const laterMs = 5000

/** Takes the steps that may wait, a little at a time, for as long as this company is open. */
export function upgradeLater(db: Db): void {
  const timer = setTimeout(async () => {
    for (const step of steps) {
      if (!('later' in step)) continue
      try {
        await inTurns(whileOpen(db, step.later))
      } catch (error) {
        noteDamage(error)
        appendRuntimeLog(`${step.name}: ${messageOf(error)}`)
      }
    }
  }, laterMs)
  timer.unref()
}

function* whileOpen(db: Db, later: (db: Db) => Iterable<unknown>): Generator {
  const isOpen = () => state.databaseOpen && state.db === db
  if (!isOpen()) return
  for (const piece of later(db)) {
    yield piece
    if (!isOpen()) return
  }
}
