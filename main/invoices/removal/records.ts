import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import type { purchaseInvoices, purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

export type Purchase = RowOf<typeof purchases>
type Invoice = Pick<RowOf<typeof purchaseInvoices>, 'id' | 'purchase_id'>

/** Which entry is meant. */
export type EntryNamed = {
  /** Only of an entry that has an invoice row. */
  invoiceId?: number
  purchaseId?: number
  accessKey?: string
}

/** Everything that was stored for one paper: older versions could enter the same one twice. */
export function storedEntry({ invoiceId = 0, purchaseId = 0, accessKey = '' }: EntryNamed) {
  const { db } = state
  // A shorter one was typed by somebody who gave up; two invoices may have it in common.
  const typed = bareAccessKey(accessKey)
  const key = isAccessKey(typed) ? typed : ''
  const columns = 'SELECT id, purchase_id FROM purchase_invoices'
  const ofKey = key ? statement<Invoice>(db, `${columns} WHERE access_key = ? ORDER BY id`).all(key) : []
  const invoices = ofKey.length ? ofKey : statement<Invoice>(db, `${columns} WHERE id = ?`).all(invoiceId)
  const purchaseIds = [
    purchaseId,
    ...invoices.map(({ purchase_id }) => purchase_id),
    ...(key ? statement<{ id: number }>(db, 'SELECT id FROM purchases WHERE access_key = ?').all(key) : []).map(
      ({ id }) => id,
    ),
  ]
  const purchases = [...new Set(purchaseIds)].flatMap(
    id => statement<Purchase>(db, 'SELECT * FROM purchases WHERE id = ?').get(id) ?? [],
  )
  return { invoices, purchases }
}
