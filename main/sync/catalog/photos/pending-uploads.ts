import { unsentProduct } from '../../../catalog/keys/indexes'
import { deviceRoleState } from '../../../computer/role'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { unsentVariantPhoto } from './indexes'

type PendingUploads = {
  count: number
  /** Whether one of them was counted: that count may wait for sales to be confirmed. */
  counted: number | null
  /** Differs as soon as another product waits, or one of them was changed. */
  state: string
}

const none: PendingUploads = { count: 0, counted: null, state: '' }

/** Products of a Host whose data, stock or photos the cloud may not have as they are here. */
export function sharedCatalogPendingUploads(): PendingUploads {
  if (!state.databaseOpen || !deviceRoleState().isHost) return none
  return statement<PendingUploads>(
    state.db,
    `SELECT count(*) AS count, max(cloud_stock_force) AS counted,
       concat_ws(':', count(*), sum(id), max(updated_at)) AS state
     FROM products WHERE id IN (
       SELECT id FROM products WHERE ${unsentProduct} AND (active = 1 OR COALESCE(deleted_at, '') <> '')
       UNION SELECT id FROM products WHERE +active = 1 AND COALESCE(deleted_at, '') = ''
         AND id IN (SELECT product_id FROM product_variants WHERE ${unsentVariantPhoto}))`,
  ).get()!
}

export const sharedCatalogPendingUploadCount = (): number => sharedCatalogPendingUploads().count
