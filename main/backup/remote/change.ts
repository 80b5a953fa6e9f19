/*
 * Changes what the cloud keeps for the company: whether copies are sent, and which are deleted.
 * Both changes ask for an owner's PIN first, then send one request through a shared helper, and
 * write the audit entry only after a confirmed answer.
 */
import { isSet } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { audit } from '../../frame/audit'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { forgetCloudAnswers } from '../../server/memory'
import { confirmed } from '../../server/outcome'
import { type CloudRecord, serverRequest } from '../../server/request'
import { chosenIds } from '../delete'
import { keepPreferences } from './preferences'

/** Somebody waits for these: they don't queue behind a copy that is being sent. */
async function ask(path: string, body: object, timeout: number): Promise<CloudRecord> {
  const company = tenantRequestContext()
  const answer = confirmed(await serverRequest(path, { method: 'POST', body, timeout, priority: 'realtime' }))
  // The answer belongs to the company that asked; after a switch it must not reach the settings or
  // the audit of another.
  assertTenantRequestContext(company)
  forgetCloudAnswers()
  return answer
}

/** Whether copies leave the shop, for the whole company. */
export async function setCloudBackupPreference(request: { enabled?: unknown; pin?: unknown }): Promise<CloudRecord> {
  const enabled = isSet(request.enabled)
  const approver = authorizeOwnerAdminPin(request.pin, `${enabled ? 'ativar' : 'desativar'} o backup Cloud`)
  const answer = await ask('/api/backups/preferences', { enabled }, 30_000)
  // The request's choice is only a default: fields in the cloud's answer override it.
  const privacy = { cloudBackupEnabled: enabled, ...recordOf(answer.privacy) }
  const preferences = recordOf(answer.preferences)
  // Only null or undefined falls through, so a tenantEnabled of false wins even when true was
  // asked for.
  const on = preferences.tenantEnabled ?? privacy.cloudBackupEnabled
  keepPreferences(answer.preferences ?? answer.backupPolicy, privacy, isSet(on))
  audit(approver.id, 'backup.cloud_preference', { enabled, preferences })
  return answer
}

export async function deleteCloudBackups(request: {
  ids?: unknown
  all?: unknown
  pin?: unknown
}): Promise<CloudRecord> {
  const approver = authorizeOwnerAdminPin(request.pin, 'excluir backups do Cloud')
  const all = isSet(request.all)
  const answer = await ask('/api/backups/delete', { ids: chosenIds(request.ids), all }, 60_000)
  // The zeros serve the audit entry alone; the caller gets the answer unchanged.
  const { deleted = 0, bytesFreed = 0 } = answer
  audit(approver.id, 'backup.cloud_deleted', { all, deleted, bytesFreed })
  return answer
}
