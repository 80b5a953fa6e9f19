import { createHash } from 'node:crypto'
import { readFileSync, utimesSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { encryptPrivateBackup } from '../../main/backup/key/envelope'
import { backupKeyHint } from '../../main/backup/key/recovery-key'
import { beforeCleanup, beforeCostRepair, createLocalBackup } from '../../main/backup/local-backup'
import { deviceFingerprint } from '../../main/frame/settings'
import { serverRequest } from '../../main/server/request'
import type { ShopDay } from './days'
import { tellTheCloud } from './tell-the-cloud'

/** Of the computer that the shop had before; "npm start" prints it. */
const olderKey = 'Exemplo-de-chave-do-computador-antigo-00001'

/** What was copied besides the day, and how many days ago. */
const before: Readonly<Record<number, string>> = {
  2: 'pre_update',
  3: beforeCostRepair,
  6: `${beforeCleanup}-sales_period`,
}

/** The copies of the last evenings. The newest are in the cloud, too, and one that an earlier version had sealed. */
export async function copyEvening({ ago, later }: ShopDay): Promise<void> {
  if (!ago || ago > 9) return
  later(60)
  await tellTheCloud()
  const { filePath, day } = await copy('automatic', ago < 6)
  if (before[ago]) await copy(before[ago], false)
  if (ago > 7) await sendSealed(filePath, day)
}

async function copy(type: string, cloud: boolean) {
  const made = await createLocalBackup(type, cloud)
  if (made.cloudError) throw new Error(made.cloudError)
  const at = Date.now() / 1000
  utimesSync(made.filePath, at, at)
  return made
}

async function sendSealed(file: string, backupDay: string): Promise<void> {
  const bytes = encryptPrivateBackup(gzipSync(readFileSync(file)), olderKey)
  const body = {
    fingerprint: deviceFingerprint(),
    encrypted: true,
    keyHint: backupKeyHint(olderKey),
    backupDay,
    contentBase64: bytes.toString('base64'),
    sha256: createHash('sha256').update(bytes).digest('hex'),
    contentFormat: 'sqlite-gzip',
  }
  await serverRequest('/api/backups', { method: 'POST', body })
}
