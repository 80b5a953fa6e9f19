/*
 * Checks the template and the PIN, makes a backup and then writes the whole change in one
 * transaction. The backup is awaited before the transaction opens, since better-sqlite3 runs
 * transactions synchronously. Pages hear of the change after the commit, so they cannot be told of
 * one that was rolled back.
 */
import { isBusinessProfileKey } from '../../common/company/business-profiles'
import { authorizeAdminPin } from '../access/authorize'
import { beforeProfileChange, createLocalBackup } from '../backup/local-backup'
import { changeCompanyRecord } from '../company/record/change'
import { businessProfileHistory } from '../database/schema/shop'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { saveOperationPreset } from './operations/operations'
import { activeBusinessProfile } from './profile'

/** Turns a shop into the other kind. Its operations are replaced, so there is a backup before anything is written. */
export async function switchBusinessProfile({ template = 'custom', pin = '' }: { template?: string; pin?: string }) {
  // The default "custom" is no profile key, so a request without a template ends here as well.
  if (!isBusinessProfileKey(template)) throw new Error('Modelo de negócio inválido.')
  const approver = authorizeAdminPin(pin, 'settings')
  const company = tenantRequestContext()
  // Read before the writing, because the history needs the former key.
  const previous = activeBusinessProfile().key

  let backupPath: string
  try {
    // A restore point is a file of its own: no later backup of the day may take its place.
    backupPath = (await createLocalBackup(beforeProfileChange, false)).filePath
  } catch (error) {
    throw new Error(`Não foi possível criar o backup obrigatório antes da troca: ${messageOf(error)}`)
  }
  // Other work may run during the wait for the backup, so the company is compared with the one
  // noted before it.
  assertTenantRequestContext(company)

  const { db } = state
  const revision = db
    .transaction(() => {
      setSetting('active_business_model', template)
      changeCompanyRecord({ business_segment: template })
      saveOperationPreset(template === 'delivery' ? 'restaurant' : 'market', true)
      insertRow(db, businessProfileHistory, {
        previous_model: previous,
        new_model: template,
        backup_path: backupPath,
        authorized_by: approver.id,
        authorized_name: approver.name,
        created_at: now(),
      })
      // Handed out through the transaction, so the push carries the revision of this very change.
      return bumpDataRevision('business-profile')
    })
    .immediate()
  push('business-profile:changed', { template, revision })
  return { ok: true as const, profile: activeBusinessProfile(), backupPath }
}
