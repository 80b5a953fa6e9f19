import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { isRecord } from '../../../../common/json'
import { deviceFingerprint } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { type CloudRecord, type CloudRequest, serverRequest } from '../../../server/request'
import { applySharedCatalogRows } from '../download/rows'
import { type CatalogBatch, sharedCatalogSentBatch } from './batch'
import { noteAcceptance, noteRefusal } from './refused'

export type CatalogPush = {
  /** The cloud's rows of what it has as it was sent. */
  confirmed: CloudRecord[]
  acceptedCount: number
  unchanged: number
  conflicts: CloudRecord[]
  /** Sent products that the answer says nothing of. */
  unanswered: number
  /** Rows of the answer that are stored here now. */
  applied: number
  /** Products on sale in the cloud; 0 where it doesn't say. */
  activeCount: number
}

const patient: CloudRequest = { timeout: 180_000, retries: 1 }

/** Sends products to the cloud and notes here what it has now. A half answer confirms nothing that it doesn't name. */
export async function sendCatalogBatch(
  { batch, uploads }: Pick<CatalogBatch, 'batch' | 'uploads'>,
  { authoritative = false, ...request }: CloudRequest & { authoritative?: boolean } = {},
): Promise<CatalogPush> {
  const context = tenantRequestContext()
  const answer = await serverRequest('/api/sync/catalog/push', {
    ...patient,
    ...request,
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), authoritative, products: batch.map(({ item }) => item) },
  })
  assertTenantRequestContext(context)

  const sentBatch = sharedCatalogSentBatch(batch)
  const ofBatch = (value: unknown) => rowsIn(value).filter(row => sentBatch.has(keyOf(row)))
  const accepted = ofBatch(answer.accepted)
  const unchanged = ofBatch(answer.unchanged)
  const confirmed = [...accepted, ...unchanged]
  const conflicts = rowsIn(answer.conflicts)
  const answered = new Set([...confirmed, ...conflicts].map(keyOf))

  let applied = 0
  if (confirmed.length) {
    const options = { allowLocalPreservation: false, uploadAccepted: true, sentBatch }
    applied += (await applySharedCatalogRows(confirmed, uploads, options)).applied
  }
  // Where the cloud has a newer state of a product, it is taken over; what was changed here goes out again.
  const newer = conflicts.filter(row => isRecord(row.product))
  if (newer.length) applied += (await applySharedCatalogRows(newer, uploads, { allowLocalPreservation: true })).applied
  assertTenantRequestContext(context)
  for (const row of confirmed) noteAcceptance(sentBatch.get(keyOf(row))!.productId)
  for (const row of conflicts) {
    const sent = sentBatch.get(keyOf(row))
    if (!sent) continue
    // Where it comes with a product, the cloud has it, if not as it is here.
    if (isRecord(row.product)) noteAcceptance(sent.productId)
    else noteRefusal(sent.productId, refusalText([row]))
  }
  return {
    confirmed,
    acceptedCount: accepted.length,
    unchanged: unchanged.length,
    conflicts,
    unanswered: batch.filter(({ item }) => !answered.has(item.catalogKey)).length,
    applied,
    activeCount: Math.max(0, Number(answer.activeCount) || 0),
  }
}

const rowsIn = (value: unknown): CloudRecord[] => (Array.isArray(value) ? value.filter(isRecord) : [])
const keyOf = (row: CloudRecord) => cleanCatalogKey(row.catalogKey)

/** Why the cloud didn't take the first product that it refused. */
export const refusalText = ([conflict]: readonly CloudRecord[]): string =>
  conflict
    ? (([conflict.error, conflict.reason].find(text => typeof text === 'string' && text) as string) ??
      'produto recusado')
    : ''
