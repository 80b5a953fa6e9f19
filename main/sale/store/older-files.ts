/*
 * Fills second_payments from the audit entries of sales that were paid twice.
 */
import type { Db } from '../../database/connection'

/** Older versions knew of second payments by the audit trail alone. */
export function readSecondPayments(db: Db): void {
  // Details that are no valid JSON count as '{}', whose missing saleId joins no sale. Sales that
  // already have a row are passed over, so running it again adds nothing.
  db.exec(`
    INSERT INTO second_payments (sale_id, part, origin_json, holder_sale_id, notice, created_at)
    SELECT sales.id, COALESCE(told ->> '$.document.part', ''), COALESCE(told -> '$.document.origin', 'null'),
      (SELECT id FROM sales WHERE id = told ->> '$.heldBy'), COALESCE(told ->> '$.body', ''), told_at
    FROM (SELECT id AS entry, created_at AS told_at, iif(json_valid(details), details, '{}') AS told FROM audit_logs
          WHERE action = 'sale.paid_twice')
      JOIN sales ON sales.id = told ->> '$.saleId'
    WHERE sales.id NOT IN (SELECT sale_id FROM second_payments) ORDER BY entry`)
}
