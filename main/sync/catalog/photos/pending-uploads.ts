import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { deviceRoleState } from '../../device/device-role'
import { unsentProduct } from '../indexes'
import { unsentVariantPhoto } from './indexes'

/** Products of a Host whose data, stock or photos the cloud may not have as they are here. */
export function sharedCatalogPendingUploadCount(): number {
  if (!state.databaseOpen || !deviceRoleState().isHost) return 0
  return statement<number>(
    state.db,
    `SELECT count(*) FROM (SELECT id FROM products WHERE ${unsentProduct} AND (active = 1 OR COALESCE(deleted_at, '') <> '')
       UNION SELECT id FROM products WHERE +active = 1 AND COALESCE(deleted_at, '') = ''
         AND id IN (SELECT product_id FROM product_variants WHERE ${unsentVariantPhoto}))`,
  )
    .pluck()
    .get() as number
}
