import type { EarlierEntry } from '../../../common/purchasing/review'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** The latest entry of an access key: its invoice, or the purchase alone where an older version kept no invoice. */
export function earlierEntry(accessKey: string): EarlierEntry | null {
  if (!accessKey) return null
  const newest = (columns: string, table: string) =>
    statement<Omit<EarlierEntry, 'hasInvoice'>>(
      state.db,
      `SELECT id, ${columns}, status, updated_at AS updatedAt FROM ${table} WHERE access_key = ? ORDER BY id DESC LIMIT 1`,
    ).get(accessKey)
  const invoice = newest('purchase_id AS purchaseId', 'purchase_invoices')
  const purchase = invoice ? undefined : newest('id AS purchaseId', 'purchases')
  const found = invoice ?? purchase
  return found ? { ...found, hasInvoice: found === invoice } : null
}
