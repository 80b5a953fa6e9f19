import { noteRegisterInCopy } from '../../computer/registers-in-copy'
import { awaitHostCopy, deviceRoleState } from '../../computer/role'
import { inPlaceSetting, knownCatalogSetting, restoredFromSetting } from '../../database/files/own-identity'
import { now } from '../../frame/clock'
import { deviceFingerprint, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { keepKeysOf } from '../push/stock/travel'

/** After a copy was put in the place of the whole database, before anything is exchanged. */
export function settleInCopy(): void {
  state.db.transaction(() => {
    const known = take(restoredFromSetting)
    const inPlace = take(inPlaceSetting) === '1'
    if (known !== undefined) settleAsAnother(known, inPlace)
    const catalog = take(knownCatalogSetting)
    if ((known ?? catalog) !== undefined) setSetting('database_restored_at', now())
    const revision = Number(catalog)
    if (revision > 0 && deviceRoleState().role !== 'terminal') stayWithCatalog(revision)
  })()
}

function take(key: string): string | undefined {
  const { db } = state
  const value = db.prepare<[string], string>('SELECT value FROM settings WHERE key = ?').pluck().get(key)
  if (value !== undefined) db.prepare('DELETE FROM settings WHERE key = ?').run(key)
  return value
}

/**
 * The database that was put back is that of another computer, or this one had another part in the company then. Its numbers
 * for the Host's records mean nothing here, and what it had not told yet it may have told since.
 */
function settleAsAnother(fingerprint: string, inPlace: boolean): void {
  if (fingerprint) keepKeysOf(fingerprint)
  if (fingerprint && fingerprint !== deviceFingerprint()) noteRegisterInCopy(fingerprint, inPlace)
  if (deviceRoleState().role === 'terminal') awaitHostCopy()
}

/**
 * The products of the copy are what the shop wants back: what this computer told the cloud since, such as that all of them
 * are deleted, must not return from there. They count as changed after all that was known.
 */
function stayWithCatalog(revision: number): void {
  state.db
    .prepare(
      `UPDATE products SET cloud_revision = max(cloud_revision, ?), cloud_payload_hash = '', cloud_synced_at = ''
       WHERE cloud_revision > 0`,
    )
    .run(revision)
}
