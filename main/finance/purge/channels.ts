import { normalizeDeleteIds } from '../../catalog/product/archive'
import { financePurgeImpact } from './purge'

export const financePurgeChannels = {
  /** For the question before a deletion. */
  'finance:delete-impact': ({ ids }: { ids?: unknown } = {}) =>
    financePurgeImpact({ accountIds: normalizeDeleteIds(ids) }),
}
