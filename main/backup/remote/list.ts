/*
 * Puts together one answer about a company's backups from the local rows, the server's list and
 * the settings kept here. The listing asks the server first, and that request also stores the
 * switches that came along; when it fails, the cached switches and an error message take their
 * place. The tenant context is taken before each wait and compared after it, so an answer that
 * arrives after a change of company is dropped.
 */
import { textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { accountSettingKey, accountStorageKey, getSetting } from '../../frame/settings'
import {
  assertTenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
  tenantTransitionError,
} from '../../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../../server/request'
import { backupKeyHint, storedRecoveryKey } from '../key/recovery-key'
import { localBackupRows } from '../local-backup'
import type { BackupListResult, BackupPolicy, CloudBackupRecord } from '../records'
import { cachedPreferences, isSwitchedOffHere, keepPreferences, preferencesOf } from './preferences'

/**
 * Cuts each half by itself, so one answer holds up to 50 local and 50 cloud rows.
 */
const mostListed = 50

/** A copy that was sealed with another key than this computer's can be opened only by whoever types that one. */
export function requiresKey(copy: CloudBackupRecord, localHint = ''): boolean {
  if (textOf(copy.encryptionMode ?? copy.encryption_mode) !== 'client_zero_knowledge') return false
  // Without a local hint nothing here can match, so the key must be typed. Only the copy's hint is
  // put in upper case: "abc" there matches "ABC" here, so `localHint` has to come in upper case.
  return !localHint || textOf(copy.keyHint ?? copy.key_hint).toUpperCase() !== localHint
}

type Listed = { copies: CloudBackupRecord[]; preferences: Partial<BackupPolicy> }

/** The company's copies, here and in the cloud. Without the cloud's half the answer comes at once. */
export async function listBackups({ cloud = true }: { cloud?: boolean } = {}): Promise<BackupListResult> {
  const company = tenantRequestContext()
  const { copies, preferences }: Listed = cloud
    ? await askForCopies().catch(error => {
        // After a change of company the cached preferences would be another company's, so this is
        // not turned into an empty list with an error.
        if (tenantContextChanged(company)) throw tenantTransitionError()
        return { copies: [], preferences: { ...cachedPreferences(), error: messageOf(error) } }
      })
    : { copies: [], preferences: cachedPreferences() }
  assertTenantRequestContext(company)

  const key = storedRecoveryKey()
  const keyHint = key && backupKeyHint(key)
  // Read after the request, because the answer may just have rewritten this switch.
  const here = !isSwitchedOffHere()
  return {
    local: localBackupRows().slice(0, mostListed),
    cloud: copies.slice(0, mostListed).map(copy => ({ ...copy, requiresRecoveryKey: requiresKey(copy, keyHint) })),
    lastBackupAt: getSetting(accountSettingKey('last_backup_at')),
    accountKey: accountStorageKey(),
    tenantId: company.tenantId,
    companyName: getSetting('company_name'),
    policy: { localDailyKeep: 10, cloudDailyUpload: 1, cloudKeep: 10, localBackupsUnaffected: true, ...preferences },
    privacy: {
      mode: 'server_aes256gcm',
      keyHint,
      adminCanRead: true,
      cloudBackupEnabled: preferences.tenantEnabled !== false && here,
      globalCloudEnabled: preferences.globalEnabled !== false,
      effectiveCloudEnabled: preferences.effectiveEnabled !== false && here,
    },
  }
}

/** Also tells whether copies may leave the shop: another computer may have decided that anew. */
export async function askForCopies(): Promise<Listed> {
  const company = tenantRequestContext()
  // Remembered before the wait, to notice a switch that is flipped during it.
  const wasOff = isSwitchedOffHere()
  const answer: CloudRecord = await serverRequest('/api/backups', { cacheTtl: 0, requireFresh: true })
  assertTenantRequestContext(company)
  const copies = (Array.isArray(answer.backups) ? answer.backups.filter(isRecord) : []) as CloudBackupRecord[]
  // What was decided here while this answer was on its way is newer.
  if (isSwitchedOffHere() !== wasOff) return { copies, preferences: cachedPreferences() }
  const told = answer.preferences ?? answer.policy
  const preferences = preferencesOf(told)
  const enabled = preferences.tenantEnabled !== false
  // Gets the answer as it was told, not the reduced `preferences`. A switch left unnamed counts as
  // on, and is stored so.
  keepPreferences(told, { ...recordOf(answer.privacy), cloudBackupEnabled: enabled }, enabled)
  return { copies, preferences }
}
