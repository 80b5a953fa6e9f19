/*
 * Stores this computer's identity in the settings, then fills the gaps in old cash sessions. Only
 * blank columns are written, so sessions that already name a computer or operator keep them, and
 * running it again is harmless to them.
 */
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { setSetting } from '../frame/settings'
import { hardwareIdentityHash } from './identity'
import { ownRegister } from './register'

/** Sales and cash sessions say on which computer they were made; those from before that were made here. */
export function recordThisComputer(db: Db): void {
  const { fingerprint, code, computer } = ownRegister()
  try {
    // If this throws, the hash stored earlier stays in place and the rest still runs.
    setSetting('device_hardware_hash', hardwareIdentityHash())
  } catch (error) {
    // The computer has not changed because Windows does not answer.
    appendRuntimeLog(`Identidade deste computador não conferida: ${messageOf(error)}`)
  }
  setSetting('device_name', computer)
  setSetting('device_register_code', code)

  const blank = (column: string) => `TRIM(COALESCE(${column}, '')) = ''`
  // Column and value become part of the SQL text, so they must be constants from the code; data
  // goes through the binds.
  const fill = (column: string, value: string, ...binds: unknown[]) =>
    statement(db, `UPDATE cash_sessions SET ${column} = ${value} WHERE ${blank(column)}`).run(...binds)
  fill('device_fingerprint', '?', fingerprint)
  fill('device_name', '?', computer)
  fill('register_code', '?', code)
  // Where several users share a name, the lowest id is taken. This must come before the loop
  // below, which finds role and username through operator_id.
  statement(
    db,
    `UPDATE cash_sessions SET operator_id = (SELECT MIN(id) FROM users WHERE name = operator_name)
     WHERE operator_id IS NULL AND EXISTS (SELECT 1 FROM users WHERE name = operator_name)`,
  ).run()
  for (const column of ['role', 'username'] as const)
    statement(
      db,
      `UPDATE cash_sessions SET operator_${column} = (SELECT ${column} FROM users WHERE id = operator_id)
       WHERE ${blank(`operator_${column}`)} AND EXISTS (SELECT 1 FROM users WHERE id = operator_id AND ${column} <> '')`,
    ).run()
  // A session still open gets "open"; one with any other status waits as "pending_review".
  fill('review_status', "CASE status WHEN 'open' THEN 'open' ELSE 'pending_review' END")
}
