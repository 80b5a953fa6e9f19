import { type Fields, listOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { findOwner, ownCodes } from '../../../catalog/codes/identity'
import { now } from '../../../frame/clock'
import { waitingProducts, waitingRow } from './conflicts'
import { productByCatalogKey } from './product/find'

const mostNotices = 8

/** What the notification centre tells about products that wait for a code, newest first. */
export const waitingProductNotices = () =>
  waitingProducts()
    .slice(-mostNotices)
    .reverse()
    .map(product => ({
      id: `catalog-pending-${product.catalog_key}`,
      category: 'failure' as const,
      type: 'warning' as const,
      title: 'Produto aguardando conferência de código',
      message: product.message,
      route: routeToHolder(product.catalog_key, recordOf(waitingRow(product).product)),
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
