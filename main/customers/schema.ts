import type { Db } from '../database/connection'

/** The customer lists open in the order of their names, thousands of them or not. */
export function installCustomerOrder(db: Db): void {
  db.exec('CREATE INDEX IF NOT EXISTS customers_by_name ON customers (pdv_fold(name), id)')
}
