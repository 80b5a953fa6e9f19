import { existsSync } from 'node:fs'
import { textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { localDateKey, now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { programVersion } from '../../frame/program-version'
import { accountSettingKey, deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import {
  assertTenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
  tenantTransitionError,
} from '../../frame/tenant-context'
import { makeBeside } from '../../reports/reading/beside'
import { cloudBotProtectionFailure } from '../../server/bot-protection'
import { confirmed, isDenied } from '../../server/outcome'
import { serverRequest } from '../../server/request'
import type { CloudBackupRecord } from '../records'
import { isCloudCopyAllowed } from './preferences'

/** What became of the copy for the cloud; empty when none was to be made. */
export type CloudOutcome = {
  cloud?: CloudBackupRecord | null
  encryptionMode?: 'server_aes256gcm'
  keyHint?: ''
  cloudError?: string
  cloudSkipped?: 'daily_limit' | 'privacy_disabled'
}

const managed = 'server_aes256gcm'

/** Since when an upload waits for an answer; empty when none does. */
const waitingSince = () => accountSettingKey('cloud_backup_waiting_since')

/** Sends a day's copy, once a day. A failure is part of the answer: the copy on this computer stands. */
export async function sendDaysCopy(file: string, day: string, type: string): Promise<CloudOutcome> {
  const company = tenantRequestContext()
  const sent = accountSettingKey('last_cloud_backup_day')
  if (getSetting(sent) === day) return settled({ cloudSkipped: 'daily_limit' })
  if (!isCloudCopyAllowed()) return settled({ cloudSkipped: 'privacy_disabled' })
  if (!getSetting('auth_token')) return settled({})

  const fields = {
    fingerprint: deviceFingerprint(),
    type: type === 'manual' ? 'manual' : 'automatic',
    appVersion: programVersion(),
    encrypted: false,
    encryptionMode: managed,
    backupDay: day,
  }
  // Noted before it leaves: a program that ends meanwhile tries again, too.
  setSetting(waitingSince(), now())
  try {
    const packed = await makeBeside('packedCopy', { file, fields })
    assertTenantRequestContext(company)
    // Somebody may have switched it off meanwhile.
    if (!isCloudCopyAllowed()) return settled({ cloudSkipped: 'privacy_disabled' })
    const cloud = await upload(Buffer.from(packed.buffer as ArrayBuffer, packed.byteOffset, packed.length))
    assertTenantRequestContext(company)
    setSetting(sent, day)
    return settled({ cloud, encryptionMode: managed, keyHint: '' })
  } catch (error) {
    if (tenantContextChanged(company)) throw tenantTransitionError()
    const cloudError = messageOf(error)
    return error instanceof Unanswered ? { cloudError } : settled({ cloudError })
  }
}

class Unanswered extends Error {}

/** A login that expired, a busy cloud and a provider that takes the shop for a robot say nothing about the copy. */
const isUnwanted = (error: unknown): boolean =>
  isDenied(error) && ![401, 429].includes((error as { status: number }).status) && !cloudBotProtectionFailure(error)

async function upload(text: Buffer<ArrayBuffer>): Promise<CloudBackupRecord> {
  const answer = await serverRequest('/api/backups', { method: 'POST', text, timeout: 90_000 }).catch(error => {
    throw isUnwanted(error) ? error : new Unanswered(messageOf(error), { cause: error })
  })
  const backup = isRecord(confirmed(answer).backup) ? recordOf(answer.backup) : answer
  if (![backup.encryptionMode, answer.encryptionMode].some(mode => textOf(mode) === managed))
    throw new Error('O Cloud não confirmou a criptografia do backup gerenciado. A cópia local foi preservada.')
  return backup as CloudBackupRecord
}

function settled(outcome: CloudOutcome): CloudOutcome {
  setSetting(waitingSince(), '')
  return outcome
}

const hourMs = 3_600_000

/** Whether today's copy got no answer when it was last sent, and it is time to try again. */
export function isUploadWaiting(): boolean {
  const since = Date.parse(getSetting(waitingSince()))
  return localDateKey(since) === localDateKey() && Date.now() - since >= hourMs
}

export async function sendAgain(file: string): Promise<CloudOutcome> {
  return existsSync(file) ? sendDaysCopy(file, localDateKey(), 'automatic') : settled({})
}
