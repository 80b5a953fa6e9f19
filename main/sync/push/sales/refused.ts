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

/** A condition on `sales s`, with those products as `@refused`: the sale waits until a person has decided. */
export const hasRefusedGoods = `EXISTS (
  SELECT 1 FROM sale_items i CROSS JOIN products p ON p.id = i.product_id
  WHERE i.sale_id = s.id AND COALESCE(p.cloud_revision, 0) <= 0 AND p.id IN (SELECT value FROM json_each(@refused)))`
