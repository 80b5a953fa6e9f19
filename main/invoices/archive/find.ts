import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { Purchase } from '../../stock/purchases/types'
import { invoiceColumns } from './columns'
import type { StoredInvoice } from './types'

export function storedInvoice(id: unknown): StoredInvoice {
  const invoice = statement<StoredInvoice>(
    state.db,
    `SELECT ${invoiceColumns} FROM purchase_invoices i WHERE i.id = ?`,
  ).get(idOf(id))
  if (!invoice) throw new Error('Nota de entrada não encontrada.')
  return invoice
}

export const purchaseById = (id: number | null): Purchase | undefined =>
  statement<Purchase>(state.db, 'SELECT * FROM purchases WHERE id = ?').get(id)
