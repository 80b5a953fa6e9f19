import type { Db } from '../database/connection'
import { owed, settledButOpen } from './open-balance'
import { onCredit } from './status/commerce'

/**
 * Store credit is brought up to today before nearly every look at it. Years of paid installments stay out of these, and
 * what should not be there at all is found at once.
 */
export function installCreditIndexes(db: Db): void {
  db.exec(`
    CREATE INDEX IF NOT EXISTS credit_installments_owed
      ON credit_installments (status, credit_sale_id, amount, paid_amount) WHERE ${owed()};
    CREATE INDEX IF NOT EXISTS credit_installments_settled ON credit_installments (status) WHERE ${settledButOpen};
    CREATE INDEX IF NOT EXISTS sales_on_credit ON sales (sale_type, payment_status, id) WHERE ${onCredit()};
    CREATE INDEX IF NOT EXISTS service_quotes_sale ON service_quotes (sale_id) WHERE sale_id IS NOT NULL;`)
}
