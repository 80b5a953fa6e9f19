import { type Db, PdvDatabase } from '../../database/connection'
import { statement } from '../../database/statements'
import { installLedgerView } from '../../finance/ledger/view'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'

let reader: { db: Db; path: string } | null = null

/** A connection of its own to the company's file, which can write nothing but what is temporary. */
export function openReader(path: string): Db {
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
