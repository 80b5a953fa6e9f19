import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { refusedByCloud } from '../../catalog/upload/refused'

/** The cloud turned them down, or their code is somebody else's: a person has to decide. */
export const refusedProducts = (): Set<number> =>
  new Set([
    ...refusedByCloud(),
    ...(statement<number>(
      state.db,
      'SELECT p.id FROM catalog_sync_conflicts c CROSS JOIN products p ON p.cloud_sync_key = c.catalog_key',
    )
      .pluck()
      .all() as number[]),
  ])
