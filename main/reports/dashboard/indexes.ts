import type { Db } from '../../database/connection'
import { orderSql, reportSaleRecognitionSql } from '../recognition'

/** The first page asks for these each minute: few rows among very many, with all that is asked of them. */
export function installDashboardIndexes(db: Db): void {
  db.exec(`
    CREATE INDEX IF NOT EXISTS sales_without_order
      ON sales (business_date, created_at, status, total, net_profit, sale_type, sale_origin) WHERE NOT ${orderSql('')};
    CREATE INDEX IF NOT EXISTS sales_latest ON sales (-id) WHERE ${reportSaleRecognitionSql('')};
    CREATE INDEX IF NOT EXISTS products_that_expire ON products (active, expiration_date) WHERE expiration_date <> ''`)
}
