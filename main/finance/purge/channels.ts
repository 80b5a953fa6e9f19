/*
 * Answers what deleting ledger entries would take along, after cleaning the ids that the caller
 * sent.
 */
import { byItsName } from '../../access/guards'
import { normalizeDeleteIds } from '../../catalog/product/archive'
import { financePurgeImpact } from './purge'

export const financePurgeChannels = byItsName({
  /** For the question before a deletion. */
  'finance:delete-impact': ({ ids }: { ids?: unknown } = {}) =>
    financePurgeImpact({ accountIds: normalizeDeleteIds(ids) }),
})
