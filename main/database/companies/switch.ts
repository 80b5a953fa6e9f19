import { mkdirSync, statSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { storeMoments } from '../../frame/settings'
import { state } from '../../frame/state'
import { copySqliteFamily } from '../files/sqlite-file'
import { initDb } from '../open'
import { databasePathForTenant, sameTenant, tenantFolderKey, writeActiveAccountMarker } from './active-account'
import { bindOperatorPinTenant } from './pin-company'
import { sqliteDatabaseProfile } from './select'

/** What the subsystems forget when another company is opened. Filled by the program. */
export const companyResets: (() => void)[] = []

/**
 * Ends everything that belongs to the company at hand, while its database is still open. Work that waits for an answer
 * finds another epoch afterwards and drops it. The new epoch is the result.
 */
export function beginTenantRuntimeTransition(nextTenantId = ''): number {
  state.tenantRuntimeEpoch += 1
  for (const forget of companyResets) {
    try {
      forget()
    } catch (error) {
      appendRuntimeLog(`Troca de empresa: ${messageOf(error)}`)
    }
  }
  appendRuntimeLog(
    `Transição isolada para a empresa ${tenantFolderKey(nextTenantId)}; operações da conta anterior foram invalidadas.`,
  )
  return state.tenantRuntimeEpoch
}

/** Opens a company's own database in place of the one that is open. */
export function activateTenantDatabase(
  tenantId: unknown,
  tenantName: unknown = '',
): { changed: boolean; path: string } {
  const id = String(tenantId ?? '').trim()
  if (!id) throw new Error('O Cloud não informou a empresa conectada.')
  const path = databasePathForTenant(id)
  if (state.databaseOpen && resolve(state.databasePath) === resolve(path)) {
    bindOperatorPinTenant(id)
    writeActiveAccountMarker(id, tenantName)
    return { changed: false, path }
  }

  if (state.databaseOpen) {
    beginTenantRuntimeTransition(id)
    const previous = sqliteDatabaseProfile(state.databasePath)
    closeDatabase()
    mkdirSync(dirname(path), { recursive: true })
    // The first company on a computer takes over what was entered before anybody signed in.
    const empty = !statSync(path, { throwIfNoEntry: false })?.size
    if (empty && previous.valid && (!previous.tenantId || sameTenant(previous.tenantId, id)))
      copySqliteFamily(previous.filePath, path)
  }
  writeActiveAccountMarker(id, tenantName)
  initDb()
  bindOperatorPinTenant(id)
  appendRuntimeLog(`Banco isolado da empresa ativado em companies/${tenantFolderKey(id)}.`)
  return { changed: true, path }
}

/** From here until the next opening there is no database. */
export function closeDatabase(): void {
  if (!state.databaseOpen) return
  const { db } = state
  try {
    storeMoments()
  } catch (error) {
    appendRuntimeLog(`Últimos horários da sincronização: ${messageOf(error)}`)
  }
  state.useDatabase(null)
  try {
    db.pragma('wal_checkpoint(TRUNCATE)')
  } catch {
    // What is still in the log is read again at the next opening.
  } finally {
    db.close()
  }
}
