import type { Db } from '../../database/connection'
import { define } from '../../database/schema/define'

/** The day on which a sale counts. */
export const businessDay = (sale = '') => `COALESCE(NULLIF(${sale}business_date, ''), substr(${sale}created_at, 1, 10))`

/** What a sale's goods came to, without what was charged on top. Sales of old imports have no subtotal. */
export const grossAmount = (sale = '') =>
  `MAX(0, CASE WHEN ${sale}subtotal > 0 THEN ${sale}subtotal WHEN ${sale}gross_total > 0 THEN ${sale}gross_total
     ELSE ${sale}total END - ${sale}surcharge_amount)`

/** All of a sale's own words by which it is looked for, folded. */
export const searchedSaleText = (sale = '') =>
  `pdv_fold(concat_ws(char(10), ${['number', 'customer_name', 'customer_document', 'operator_name', 'payment_method']
    .map(column => sale + column)
    .join(', ')}))`

export const installSalesList = (db: Db): void => installListOf(db, table => table)

/**
 * The list shows the sums of everything that it finds, over years of sales. Where the filter looks into single sales, one
 * index holds all that the sums are made of and the text of the search, and others tell a sale by its payment or its note.
 * The Host's copy of other registers' sales has tables of the same form under other names.
 */
export function installListOf(db: Db, named: (table: string) => string): void {
  const [sales, payments, notes] = ['sales', 'sale_payments', 'fiscal_documents'].map(named)
  db.exec(`
    CREATE INDEX IF NOT EXISTS ${sales}_list ON ${sales} (${businessDay()}, cash_session_id, status, payment_status, total,
      net_profit, operator_id, payment_method, ${searchedSaleText()});
    CREATE INDEX IF NOT EXISTS ${payments}_method ON ${payments} (method_name, method_code, status, sale_id);
    CREATE INDEX IF NOT EXISTS ${notes}_number ON ${notes} (number, sale_id);`)
  installSums(db, named('sales'), named('sales_sums'))
}

/** By what the sums of sales can be asked for, as a sale has it. */
const kinds: Record<string, (sale: string) => string> = {
  business_date: businessDay,
  cash_session_id: sale => `COALESCE(${sale}cash_session_id, 0)`,
  operator_id: sale => `COALESCE(${sale}operator_id, 0)`,
  operator_name: sale => `COALESCE(${sale}operator_name, '')`,
  payment_method: sale => `${sale}payment_method`,
  payment_status: sale => `${sale}payment_status`,
  status: sale => `${sale}status`,
}

/**
 * The sums of all other questions are kept while sales are written. Their columns bear the names of a sale's, so that one
 * condition serves both.
 */
function installSums(db: Db, sales: string, sums: string): void {
  const known = db.prepare("SELECT 1 FROM pragma_table_info(?) WHERE name = 'gross'").get(sums)
  if (!known) db.exec(`DROP TABLE IF EXISTS ${sums}`)
  const names = Object.keys(kinds).join(', ')
  const of = (sale: string) =>
    Object.values(kinds)
      .map(value => value(sale))
      .join(', ')
  db.exec(`CREATE TABLE IF NOT EXISTS ${sums} (${names}, created_at TEXT NOT NULL DEFAULT '',
    sales INTEGER NOT NULL DEFAULT 0, total REAL NOT NULL DEFAULT 0, net_profit REAL NOT NULL DEFAULT 0,
    gross REAL NOT NULL DEFAULT 0, PRIMARY KEY (${names}))`)

  const change = (sale: string, sign: string) =>
    `UPDATE ${sums} SET sales = sales ${sign} 1, total = ROUND(total ${sign} ${sale}total, 2),
       net_profit = ROUND(net_profit ${sign} ${sale}net_profit, 2),
       gross = ROUND(gross ${sign} ${grossAmount(sale)}, 2) WHERE (${names}) = (${of(sale)});`
  // No "OR IGNORE" here: in a trigger, the policy of the statement that fired it takes its place.
  const add = `INSERT INTO ${sums} (${names}) SELECT ${of('NEW.')}
      WHERE NOT EXISTS (SELECT 1 FROM ${sums} WHERE (${names}) = (${of('NEW.')}));
    ${change('NEW.', '+')}`
  const take = `${change('OLD.', '-')} DELETE FROM ${sums} WHERE (${names}) = (${of('OLD.')}) AND sales = 0;`
  const figures = ['total', 'net_profit', 'subtotal', 'gross_total', 'surcharge_amount']
  const columns = [...Object.keys(kinds), 'created_at', ...figures]
  define(db, 'TRIGGER', `${sums}_insert`, `AFTER INSERT ON ${sales} BEGIN ${add} END`)
  define(db, 'TRIGGER', `${sums}_delete`, `AFTER DELETE ON ${sales} BEGIN ${take} END`)
  define(
    db,
    'TRIGGER',
    `${sums}_update`,
    `AFTER UPDATE OF ${columns.join(', ')} ON ${sales}
       WHEN ${columns.map(column => `OLD.${column} IS NOT NEW.${column}`).join(' OR ')} BEGIN ${take} ${add} END`,
  )
  if (known) return
  db.exec(`INSERT INTO ${sums} (${names}, sales, total, net_profit, gross)
    SELECT ${of('')}, count(*), ROUND(sum(total), 2), ROUND(sum(net_profit), 2), ROUND(sum(${grossAmount()}), 2)
    FROM ${sales} GROUP BY ${of('')}`)
}
