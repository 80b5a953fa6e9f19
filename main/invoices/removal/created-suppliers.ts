/*
 * Finds the suppliers that were created along with given purchases, and archives those that have
 * become unused. The first step works from the purchase rows, with the audit trail to help out, so
 * these must be read before they are deleted. The second belongs after the deletion, since a
 * purchase or invoice that still names a supplier keeps it active. Only ids pass between the two.
 */
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { Purchase } from './records'

/** The suppliers who came into the books with these purchases. */
export function createdSupplierIds(purchases: readonly Purchase[]): number[] {
  // The audit trail is searched only for purchases whose own row does not say it.
  const created = purchases.filter(purchase => purchase.supplier_created === 1 || isNotedAsCreated(purchase))
  // Purchases without a supplier drop out, and a supplier named by several counts once.
  return [...new Set(created.flatMap(({ supplier_id }) => supplier_id ?? []))]
}

/** Older versions wrote it into the audit trail alone. */
const isNotedAsCreated = ({ id, supplier_id }: Purchase): boolean =>
  !!supplier_id &&
  !!statement(
    state.db,
    `SELECT 1 FROM audit_logs WHERE action = 'purchase.invoice_xml_imported'
       AND CASE WHEN json_valid(details) THEN details ->> '$.purchaseId' = @id AND details ->> '$.supplierCreated' = TRUE
         AND details ->> '$.supplierId' = @supplier_id END LIMIT 1`,
  ).get({ id, supplier_id })

/** Archives those whom nothing names any more, and answers whom. */
export const archiveUnusedSuppliers = (ids: readonly number[], stamp: string): number[] =>
  statement<number>(
    state.db,
    `UPDATE suppliers SET active = 0, deleted_at = @stamp, updated_at = @stamp
     WHERE id IN (SELECT value FROM json_each(@ids)) AND COALESCE(deleted_at, '') = ''
       AND NOT EXISTS (SELECT 1 FROM purchases WHERE supplier_id = suppliers.id)
       AND NOT EXISTS (SELECT 1 FROM purchase_invoices WHERE supplier_id = suppliers.id)
       AND NOT EXISTS (SELECT 1 FROM accounts WHERE supplier_id = suppliers.id)
       AND NOT EXISTS (SELECT 1 FROM products WHERE supplier_id = suppliers.id AND active = 1 AND COALESCE(deleted_at, '') = '')
       AND NOT EXISTS (SELECT 1 FROM supplier_products WHERE supplier_id = suppliers.id AND active = 1)
     RETURNING id`,
  )
    .pluck()
    .all({ ids: JSON.stringify(ids), stamp }) as number[]
