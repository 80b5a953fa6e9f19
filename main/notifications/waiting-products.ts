import { type Fields, listOf } from '../../common/fields'
import { recordOf, storedRecord } from '../../common/json'
import { findOwner, ownCodes } from '../catalog/codes/identity'
import { productByCatalogKey } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'

type Waiting = { catalog_key: string; payload_json: string; message: string }

/** Products of the cloud whose code somebody else has here, newest first. */
export const waitingProductNotices = () =>
  statement<Waiting>(
    state.db,
    `SELECT catalog_key, payload_json, message FROM catalog_sync_conflicts
     ORDER BY revision DESC, catalog_key DESC LIMIT 8`,
  )
    .all()
    .map(({ catalog_key: key, payload_json: row, message }) => ({
      id: `catalog-pending-${key}`,
      category: 'failure' as const,
      type: 'warning' as const,
      title: 'Produto aguardando conferência de código',
      message,
      route: routeToHolder(key, recordOf(storedRecord(row).product)),
      createdAt: now(),
      read: true,
    }))

/** The waiting product isn't in the list yet: what can be corrected here is the one that has its code. */
function routeToHolder(key: string, record: Fields): string {
  const own = productByCatalogKey(key)?.id
  const codes = [...ownCodes(record), ...listOf(record.variants).map(({ barcode }) => barcode)]
  const holder = codes.map(code => findOwner(code, own)).find(Boolean)
  return holder ? `/produtos?edit=${holder.id}` : '/produtos'
}
