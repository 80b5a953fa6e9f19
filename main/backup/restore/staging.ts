import { randomBytes } from 'node:crypto'
import { createReadStream, createWriteStream, existsSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs'
import { rm, utimes } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { validateTenant } from '../../catalog/codes/restore'
import type { Losses } from '../../database/files/losses'
import { repairCopy } from '../../database/files/recovery'
import {
  copyBlocks,
  flush,
  readSqliteFile,
  removeSqliteFamily,
  sqliteLooksValid,
} from '../../database/files/sqlite-file'
import {
  type PendingRestoreMarker,
  pendingRestoreMarkerPath,
  restoreStagingFolder,
} from '../../database/files/staged-restore'
import { assertRoom } from '../../frame/disk-room'
import { failureCode, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { writeWhole } from '../../frame/whole-file'
import { makeBeside } from '../../reports/reading/beside'
import { sha256File } from '../../updates/download/installer-files'

/* A copy is looked into, and brought back, from a file of our own: the one that was chosen may be deleted meanwhile. */

const randomDigits = { inspect: 8, selective: 4, 'quorvo-restore': 4 }
type Use = keyof typeof randomDigits

export type TakenIn = { path: string; remove(): void }

const nameFor = (use: Use) =>
  join(restoreStagingFolder(), `${use}-${Date.now()}-${randomBytes(randomDigits[use]).toString('hex')}.db`)

/** An empty place for a copy in the working folder. */
export function placeFor(use: Use): TakenIn {
  mkdirSync(restoreStagingFolder(), { recursive: true })
  const path = nameFor(use)
  return {
    path,
    remove() {
      try {
        removeSqliteFamily(path)
      } catch (error) {
        console.warn('Não foi possível remover a cópia temporária de conferência.', messageOf(error))
      }
    },
  }
}

/** Takes a copy into the working folder; one that is there already only changes its name. */
export async function takeIn(file: string, use: Use): Promise<TakenIn> {
  const own = placeFor(use)
  try {
    if (dirname(file) === restoreStagingFolder()) renameSync(file, own.path)
    else {
      await copyReadable(file, own.path)
      // Until when a damaged copy's last sales were made.
      const { atime, mtime } = statSync(file)
      await utimes(own.path, atime, mtime)
      // A copy that was taken as the file lay there has its last changes beside it.
      if (existsSync(`${file}-wal`)) await copyReadable(`${file}-wal`, `${own.path}-wal`)
    }
    return own
  } catch (error) {
    own.remove()
    throw error
  }
}

/** Copies lie on the disk that fails, too: what it still gives of one is worth more than nothing. */
async function copyReadable(file: string, copy: string): Promise<void> {
  try {
    await pipeline(createReadStream(file), createWriteStream(copy))
  } catch (error) {
    if (failureCode(error) !== 'EIO') throw error
    copyBlocks(file, copy)
  }
}

/** What an end in the middle left behind. */
export async function clearStaging(): Promise<void> {
  if (!existsSync(restoreStagingFolder())) return
  for (const name of readdirSync(restoreStagingFolder()))
    await rm(join(restoreStagingFolder(), name), { force: true }).catch(() => {})
}

/**
 * Before anything is changed: it is a database, and it is this company's. One that can't be read to its end is repaired as
 * the shop's own would be; the answer says what it lacks then.
 */
export async function validateCopy(path: string): Promise<Losses | null> {
  if (!sqliteLooksValid(path)) throw new Error('O conteúdo restaurado não é um banco SQLite válido.')
  const company = tenantRequestContext()
  const found = Buffer.from(await makeBeside('checkedCopy', path)).toString()
  assertTenantRequestContext(company)
  const losses = found === 'ok' ? null : repairCopy(path, getSetting('tenant_id'), appendRuntimeLog)
  if (found !== 'ok' && !losses)
    throw new Error('O backup falhou na verificação de integridade. Nenhum dado foi alterado.')
  if (state.databaseOpen) readSqliteFile(path, copy => validateTenant(state.db, copy))
  return losses
}

/** Prepares a copy to be put in the place of the whole database by the next start. */
export async function stageDatabaseRestore(
  file: string,
  sourceLabel = 'backup',
  { replacesRegister = false } = {},
): Promise<PendingRestoreMarker> {
  const company = tenantRequestContext()
  if (!sqliteLooksValid(file)) throw new Error('O conteúdo restaurado não é um banco SQLite válido.')
  const own = await takeIn(file, 'quorvo-restore')
  try {
    const found = Buffer.from(await makeBeside('checkedCopy', own.path)).toString()
    if (found !== 'ok') throw new Error(`Falha de integridade: ${found}`)
    // The next start keeps the present database and writes the restored one beside it.
    assertRoom(dirname(own.path), statSync(own.path).size + statSync(state.databasePath).size)
    const sha256 = await sha256File(own.path)
    assertTenantRequestContext(company)
    flush(own.path)
    const marker: PendingRestoreMarker = {
      ...{ staged: own.path, sourceLabel, sha256, createdAt: new Date().toISOString() },
      ...(replacesRegister && { replacesRegister }),
    }
    writeWhole(pendingRestoreMarkerPath(), JSON.stringify(marker, null, 2))
    return marker
  } catch (error) {
    own.remove()
    throw error
  }
}

/** Nobody at the counter knows what ENOSPC is. */
export function inWords(error: unknown): unknown {
  if (!['ENOSPC', 'SQLITE_FULL', 'EDQUOT'].includes(failureCode(error))) return error
  return new Error('O disco deste computador está cheio. Libere espaço e tente novamente. Nenhum dado foi alterado.', {
    cause: error,
  })
}
