/*
 * Fetches one copy from the server and hands it to the common restore as an unpacked file in a
 * staging place. The bytes are compared with their hash, opened with a key if they are sealed,
 * written down and unpacked, in that order. The company is compared again after the download and
 * after unpacking, so a change in between stops the restore.
 */
import { writeFile } from 'node:fs/promises'
import { textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { deviceFingerprint } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { decryptPrivateBackup, isPrivateBackup } from '../key/envelope'
import { storedRecoveryKey } from '../key/recovery-key'
import { unpackFile } from '../packing'
import type { RestoreResult } from '../records'
import { type RestoreRequest, restoreFrom } from './run'
import { placeFor, type TakenIn } from './staging'

export type CloudRestoreRequest = RestoreRequest & { id: unknown; recoveryKey?: unknown }

/**
 * `id` and `recoveryKey` are taken out here; the rest of the request goes on to `restoreFrom`.
 */
export const restoreCloudBackup = ({ id, recoveryKey, ...request }: CloudRestoreRequest): Promise<RestoreResult> =>
  restoreFrom(request, async company => {
    const name = textOf(id)
    if (!name) throw new Error('Selecione um backup Cloud.')
    return {
      taken: await download(name, textOf(recoveryKey), company),
      label: `cloud:${name}`,
      staged: {
        action: 'backup.restore_cloud.staged',
        details: { id: name },
        message: 'Backup Cloud validado e preparado. O aplicativo será reiniciado.',
      },
    }
  })

async function download(id: string, typedKey: string, company: TenantRequestContext): Promise<TakenIn> {
  const answer = await serverRequest(
    `/api/backups/${encodeURIComponent(id)}/download?fingerprint=${encodeURIComponent(deviceFingerprint())}`,
    { timeout: 120_000, priority: 'interactive', cacheTtl: 0 },
  )
  assertTenantRequestContext(company)
  const record = isRecord(answer.backup) ? answer.backup : answer
  const content = textOf(record.contentBase64)
  if (!content) throw new Error('O Cloud não retornou o conteúdo do backup.')
  const bytes = Buffer.from(content, 'base64')
  const told = textOf(record.sha256).toLowerCase()
  // The hash is taken over the bytes as they came, so it must be compared before they are
  // decrypted.
  if (told && told !== sha256(bytes)) throw new Error('O backup chegou corrompido.')

  const mode = textOf(record.encryptionMode) || textOf(record.encryption_mode)
  // Either the named mode or the bytes themselves are enough to treat the copy as sealed.
  const isSealed = mode.includes('client_zero') || isPrivateBackup(bytes)
  const packed = placeFor('inspect')
  const copy = placeFor('inspect')
  try {
    // A typed key goes before the stored one, since the copy may come from a computer with another
    // key.
    await writeFile(packed.path, isSealed ? decryptPrivateBackup(bytes, typedKey || storedRecoveryKey()) : bytes)
    await unpackFile(packed.path, copy.path, textOf(record.contentFormat))
    assertTenantRequestContext(company)
    // From here the caller owns the unpacked file; on a failure it is removed below.
    return copy
  } catch (error) {
    copy.remove()
    throw error
  } finally {
    // Goes in either case, as it may hold the decrypted content.
    packed.remove()
  }
}
