/*
 * Asks the cloud for what came after the stored revision and applies it in the order received,
 * page by page. `note` keeps the tally in `pulled`, whose revision is also the `since` of the next
 * request; therefore a page must be applied before the next is asked for. An answer can also
 * change this computer's role, which ends the pull.
 */
import { positive } from '../../../../common/fields'
import { isRecord, type JsonRecord, recordOf } from '../../../../common/json'
import { saveDeviceRoleState } from '../../../computer/role'
import { Failure } from '../../../frame/failure'
import { deviceFingerprint, getSetting, setSetting } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { assertCloudTenantResponse } from '../../../server/own-company'
import { type CloudRequest, serverRequest } from '../../../server/request'
import { applyHostMasterDelta, applyHostMasterSnapshot, type MasterApplied } from './apply'
import { revisionOf } from './contract'

/**
 * A bound for one run. What lies beyond it comes with the next pull, because each applied entry
 * stores its revision.
 */
const mostPages = 20

type Pulled = { changed: number; pages: number; revision: number; last?: MasterApplied }

const appliedRevision = () => revisionOf(getSetting('host_master_revision'))

/** Takes over what changed at the Host since the revision that is here, page by page; all of it, where the cloud says so. */
export async function pullHostMasterChanges(asked: { what: string; request: CloudRequest }): Promise<Pulled> {
  const context = tenantRequestContext()
  const pulled: Pulled = { changed: 0, pages: 0, revision: appliedRevision() }
  let products: unknown
  for (let isMore = true; isMore && pulled.pages < mostPages; ) {
    const path = `/api/sync/master?fingerprint=${encodeURIComponent(deviceFingerprint())}&since=${pulled.revision}`
    const answer = assertCloudTenantResponse(
      await serverRequest(path, { ...asked.request, cacheTtl: 0, requireFresh: true }),
      asked.what,
    )
    assertTenantRequestContext(context)
    // Checked before the page is read: a computer that is no longer a terminal must not take over
    // the changes that came along.
    if (isRecord(answer.deviceRole) && saveDeviceRoleState(answer.deviceRole).role !== 'terminal') break

    const page = recordOf(answer.changes)
    isMore = page.hasMore === true
    products = page.productCount ?? products
    if (page.full === true && isRecord(page.master)) {
      // Forced, since the copy sent may have a revision no higher than the one here.
      note(await applyHostMasterSnapshot(page.master, { force: true }))
      products = recordOf(page.master.snapshot).productCount ?? products
      isMore = false
    } else {
      const entries = Array.isArray(page.changes) ? page.changes.filter(isRecord) : []
      // One at a time: if 6 is applied and 7 fails, 6 stays stored and the next pull asks for what
      // came since 6.
      for (const entry of entries) note(await applyEntry(entry))
      // An empty page doesn't move `since`, so the same question would be repeated up to the
      // limit.
      if (!entries.length) isMore = false
    }
    pulled.pages++
    assertTenantRequestContext(context)
  }
  // Only an absent count leaves the setting alone; 0 is a count.
  if (products !== undefined) setSetting('host_master_expected_product_count', positive(products))
  pulled.revision = appliedRevision() || pulled.revision
  return pulled

  function note(applied: MasterApplied): void {
    pulled.last = applied
    // A forced copy may have a lower revision, and `since` must not go back within the run.
    pulled.revision = Math.max(pulled.revision, applied.revision)
    if (!applied.skipped) pulled.changed++
  }
}

function applyEntry({ revision, payload }: JsonRecord): Promise<MasterApplied> {
  // Taken for an empty change it would be lost for good.
  if (!isRecord(payload))
    throw new Failure(
      'HOST_MASTER_RESPONSE_INVALID',
      'O Cloud devolveu uma alteração incompleta do Host. Ela será pedida novamente.',
    )
  const { mode, snapshot, delta } = payload
  if (mode === 'full' && isRecord(snapshot)) return applyHostMasterSnapshot({ revision, snapshot }, { force: true })
  return applyHostMasterDelta(recordOf(delta), revision)
}
