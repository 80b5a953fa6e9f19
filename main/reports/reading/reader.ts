import { createHash } from 'node:crypto'
import { answerBytes } from '../../../desktop/long-answer'
import { type Db, PdvDatabase } from '../../database/connection'
import { statement } from '../../database/statements'
import { installLedgerView } from '../../finance/ledger/view'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { ofTheHour, type Readings, readings } from './readings'

export type Question = {
  databasePath: string
  reading: keyof Readings
  request: unknown
  /** Which answer the page has; empty for none yet. Without it the page doesn't ask again. */
  known?: string
}

let reader: { db: Db; path: string } | null = null

/** A connection of its own to the company's file, which can write nothing but what is temporary. */
function openReader(path: string): Db {
  if (reader?.path === path) return reader.db
  closeReader()
  const db = new PdvDatabase(path, { readonly: true })
  db.pragma('temp_store = MEMORY')
  db.pragma('cache_size = -32768')
  // The file is not mapped: every sale ends a mapping, and making it anew takes longer than reading years of rows.
  db.pragma('mmap_size = 0')
  installLedgerView(db)
  reader = { db, path }
  return db
}

export function closeReader(): void {
  reader?.db.close()
  reader = null
  remembered.clear()
}

/**
 * The answer, as JSON. Its figures are all of one moment, whatever the till sells meanwhile: they are read in one
 * transaction. Whoever is called for them finds this connection as the open database.
 */
export function answer({ databasePath, reading, request, known }: Question): Uint8Array {
  const db = openReader(databasePath)
  const [open, openPath] = [state.databaseOpen ? state.db : null, state.databasePath]
  state.useDatabase(db, databasePath)
  try {
    const read = readings[reading] as (request: unknown) => unknown
    const { json, mark } = db.transaction(() =>
      untilWritten(`${reading} ${JSON.stringify(request)}`, () => {
        const json = answerBytes(read(request))
        return { json, mark: createHash('sha256').update(json).digest('base64url') }
      }),
    )()
    if (known === mark) return Buffer.from('{"unchanged":true}')
    const hour = (ofTheHour as { [reading: string]: () => object })[reading]?.()
    const first = JSON.stringify({ ...(known !== undefined && { mark }), ...hour })
    return first === '{}' ? json : Buffer.concat([Buffer.from(`${first.slice(0, -1)},`), json.subarray(1)])
  } finally {
    state.useDatabase(open, openPath)
  }
}

const mostRemembered = 8
const remembered = new Map<string, unknown>()
let rememberedOf = ''

/**
 * Within a reading: what was computed since the last write, by whomever, is not computed again. The whole answer is
 * remembered so; a part of it can be, where the rest changes each time.
 */
export function untilWritten<Value>(key: string, read: () => Value): Value {
  if (!reader || state.db !== reader.db) return read()
  const { data_version } = statement<{ data_version: number }>(reader.db, 'PRAGMA data_version').get()!
  const now = `${data_version} ${businessDate()} ${state.currentOperator?.id}`
  if (now !== rememberedOf) remembered.clear()
  rememberedOf = now
  const value = remembered.has(key) ? remembered.get(key) : read()
  // Asked for last, forgotten last: what each question needs outlives the questions.
  remembered.delete(key)
  if (remembered.size >= mostRemembered) remembered.delete(remembered.keys().next().value!)
  remembered.set(key, value)
  return value as Value
}
