import { awaitHostCopy, deviceRoleState } from '../../computer/role'
import { restoredFromSetting } from '../../database/files/own-identity'
import { state } from '../../frame/state'
import { keepKeysOf } from '../push/stock/travel'

/**
 * The database that was put back is that of another computer, or this one had another part in the company then. Its numbers
 * for the Host's records mean nothing here, and what it had not told yet it may have told since.
 */
export function settleInCopy(): void {
  const { db } = state
  const known = db
    .prepare<[string], string>('SELECT value FROM settings WHERE key = ?')
    .pluck()
    .get(restoredFromSetting)
  if (known === undefined) return
  if (known) keepKeysOf(known)
  if (deviceRoleState().role === 'terminal') awaitHostCopy()
  db.prepare('DELETE FROM settings WHERE key = ?').run(restoredFromSetting)
}
