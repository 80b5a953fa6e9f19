import { isRecord, type JsonRecord, storedRecord } from '../../../common/json'
import type { remoteCommandsDone } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import type { CommandResult, RemoteCommand } from './command'

/*
 * The cloud sends a command until it has heard how it went, and that answer can get lost. So each command that was done
 * is kept with its result, in the transaction that did it.
 */

type DoneRow = RowOf<typeof remoteCommandsDone>
export type Done = { result: JsonRecord; finished: boolean }

/** The same for the same payload, in whatever order its fields come. */
const digestOf = (payload: JsonRecord): string =>
  sha256(
    JSON.stringify(payload, (_, value: unknown) =>
      isRecord(value)
        ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
        : value,
    ),
  )

/** Names a command, and no other one that had its number before; empty where the cloud named none. */
export const markOf = ({ id, payload }: RemoteCommand): string => (id ? `${id}-${digestOf(payload).slice(0, 12)}` : '')

export function commandDone({ id, type, payload }: RemoteCommand): Done | undefined {
  const row = statement<DoneRow>(state.db, 'SELECT * FROM remote_commands_done WHERE id = ? AND type = ?').get(id, type)
  // Older versions kept no digest.
  if (!row || (row.payload_digest && row.payload_digest !== digestOf(payload))) return undefined
  return { result: storedRecord(row.result_json), finished: row.finished_at !== null }
}

export function rememberDone({ id, type, payload }: RemoteCommand, result: CommandResult, finished: boolean): void {
  if (!id) return
  const stamp = now()
  statement(
    state.db,
    `INSERT OR REPLACE INTO remote_commands_done (id, type, payload_digest, result_json, done_at, finished_at)
     VALUES (?, ?, ?, ?, ?, ?)`,
  ).run(id, type, digestOf(payload), JSON.stringify(result), stamp, finished ? stamp : null)
}

const keptDays = 30

/** The cloud has the answer. It may still send the command once more, from an answer that was under way. */
export function rememberAnswered({ id }: RemoteCommand): void {
  const stamp = now()
  statement(state.db, 'UPDATE remote_commands_done SET answered_at = ? WHERE id = ?').run(stamp, id)
  const old = new Date(Date.parse(stamp) - keptDays * 86_400_000).toISOString()
  statement(state.db, 'DELETE FROM remote_commands_done WHERE answered_at < ?').run(old)
}
