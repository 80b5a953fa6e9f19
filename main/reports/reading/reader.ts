import { createHash } from 'node:crypto'
import { answerBytes } from '../../../desktop/long-answer'
import { state } from '../../frame/state'
import type { Readings } from '../../program/readings'
import { openReader, untilWritten } from './connection'
import { known } from './known'

export type Question = {
  databasePath: string
  reading: keyof Readings
  request: unknown
  /** Which answer the page has; empty for none yet. Without it the page doesn't ask again. */
  known?: string
}

/**
 * The answer, as JSON. Its figures are all of one moment, whatever the till sells meanwhile: they are read in one
 * transaction. Whoever is called for them finds this connection as the open database.
 */
export function answer({ databasePath, reading, request, known: held }: Question): Uint8Array {
  const db = openReader(databasePath)
  const [open, openPath] = [state.databaseOpen ? state.db : null, state.databasePath]
  state.useDatabase(db, databasePath)
  try {
    const read = known.readings[reading] as (request: unknown) => unknown
    const { json, mark } = db.transaction(() =>
      untilWritten(`${reading} ${JSON.stringify(request)}`, () => {
        const json = answerBytes(read(request))
        return { json, mark: createHash('sha256').update(json).digest('base64url') }
      }),
    )()
    if (held === mark) return Buffer.from('{"unchanged":true}')
    const hour = (known.ofTheHour as { [reading: string]: () => object })[reading]?.()
    const first = JSON.stringify({ ...(held !== undefined && { mark }), ...hour })
    return first === '{}' ? json : Buffer.concat([Buffer.from(`${first.slice(0, -1)},`), json.subarray(1)])
  } finally {
    state.useDatabase(open, openPath)
  }
}
