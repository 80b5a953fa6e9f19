import { idOf } from '../../../common/fields'
import type { Account } from '../../../common/finance/ledger'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SupplierRow } from '../../stock/suppliers/types'
import { invoiceColumns } from './columns'
import type { StoredInvoiceDetail, StoredInvoiceItem } from './types'

/** One incoming invoice with its goods, what is to be paid for them, and who sent them. */
export function purchaseInvoiceDetail({ id }: { id?: unknown } = {}): StoredInvoiceDetail {
  const { db } = state
  const invoice = statement<StoredInvoiceDetail['invoice']>(
    db,
    `SELECT ${invoiceColumns}, s.name AS supplier_name, s.document AS supplier_document, p.entry_date, p.subtotal,
       p.discount, p.freight, p.taxes, p.notes, p.payment_terms, p.photo_pages_json
     FROM purchase_invoices i LEFT JOIN suppliers s ON s.id = i.supplier_id LEFT JOIN purchases p ON p.id = i.purchase_id
     WHERE i.id = ?`,
  ).get(idOf(id))
  if (!invoice) throw new Error('Nota de entrada não encontrada.')
  return {
    invoice,
    items: itemsOf(invoice.purchase_id),
    payables: statement<Account>(
      db,
      `SELECT * FROM accounts WHERE purchase_id = ? AND type = 'payable' AND COALESCE(deleted_at, '') = ''
       ORDER BY due_date, id`,
    ).all(invoice.purchase_id),
    supplier: statement<SupplierRow>(db, 'SELECT * FROM suppliers WHERE id = ?').get(invoice.supplier_id) ?? null,
  }
}

const itemsOf = (purchaseId: number | null) =>
  statement<StoredInvoiceItem>(
    state.db,
    `SELECT l.*, p.name AS product_name, p.sku AS product_sku, p.barcode AS product_barcode, p.unit AS product_unit,
       p.stock AS product_stock, p.cost AS product_cost, p.active AS product_active, p.deleted_at AS product_deleted_at,
       v.active AS variant_active, v.name AS variant_name, v.stock AS variant_stock,
       (SELECT count(*) FROM purchase_stock_corrections458 c WHERE c.purchase_id = l.purchase_id
          AND c.product_id = l.product_id AND c.variant_id = COALESCE(l.variant_id, 0)) AS negative_corrected
     FROM purchase_items l LEFT JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id
     WHERE l.purchase_id = ? ORDER BY l.id`,
  ).all(purchaseId)
