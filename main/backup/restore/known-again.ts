/*
 * Gives customers back to rows that a wipe left standing, with the values that an attached copy
 * still holds. Two lists say which columns to look at: one for tables that link by customer_id,
 * one for tables that reach the customer by another column or through a parent record. nameAgain
 * turns each entry into one UPDATE that pairs a row here with the copy's row of the same rowid and
 * created_at, and fills only columns that still look wiped.
 */
import { type Copy, source } from './copy'

/** What a wipe of the customers writes in place of their names. */
const removed = 'Cliente removido'
/**
 * The number sign counts: "Cliente removido #12" is forgotten, while the bare "Cliente removido"
 * and null are not.
 */
export const isForgotten = (name: unknown): boolean => String(name).startsWith(`${removed} #`)

const person = ['customer_name', 'customer_document', 'customer_phone']
const address = ['address', 'number', 'complement', 'neighborhood', 'city', 'city_code', 'state', 'zip_code']

/** Who bought, owes and asked stands there, too, and was wiped with the customer. */
const named: Readonly<Record<string, readonly string[]>> = {
  sales: [
    ...['customer_id', ...person, 'customer_reference', 'customer_email', 'customer_state_registration'],
    ...address.map(field => `customer_${field}`),
  ],
  service_quotes: ['customer_id', ...person, 'customer_email'],
  service_appointments: ['customer_id', 'customer_name'],
  service_work_orders: ['customer_id'],
  service_contracts: ['customer_id'],
  customer_returnables: person,
  product_returns: ['customer_id', ...person],
  credit_sales: ['whatsapp'],
  accounts: ['person'],
  finance_history_accounts: ['person'],
  finance_history_credit_sales: ['whatsapp'],
  technical_service_orders: ['customer_id', ...person, 'device_password'],
  autoparts_work_orders: ['customer_id', ...person, 'plate'],
  autoparts_warranties: ['customer_id'],
  petshop_fiscal_pending: ['customer_id'],
  gas_orders522: ['customer_id', 'customer_json', 'checkout_json'],
}

/** These know their customer by another column, or through the record that it names. */
const namedThrough: readonly { table: string; by: string; record?: string; wiped: readonly string[] }[] = [
  { table: 'sale_payments', by: 'sale_id', record: 'sales', wiped: ['payer_name'] },
  { table: 'table_partial_payments', by: 'partial_sale_id', record: 'sales', wiped: ['payer_name'] },
  { table: 'fashion_exchanges', by: 'sale_id', record: 'sales', wiped: ['receipt_json'] },
  { table: 'autoparts_sale_context', by: 'sale_id', record: 'sales', wiped: ['plate', 'vin', 'notes'] },
  { table: 'autoparts_quote_context', by: 'quote_id', record: 'service_quotes', wiped: ['plate', 'vin', 'notes'] },
  { table: 'cash_movements', by: 'counterparty_id', wiped: ['counterparty_name'] },
  { table: 'internal_consumptions', by: 'subject_id', wiped: ['subject_name'] },
]

/**
 * A plain column is wiped when it is null, empty or holds the placeholder. A JSON column is judged
 * by the name inside it, and one that is null or does not parse keeps what it has.
 */
const isWiped = (column: string) =>
  column.endsWith('_json')
    ? `iif(json_valid(h.${column}), '${removed}' IN (h.${column} ->> 'name', h.${column} ->> 'customerName',
         h.${column} ->> '$.sale.customer'), FALSE)`
    : `COALESCE(h.${column}, '') IN ('', '${removed}')`

/**
 * Records that stayed here know their customers again; what was written since is left alone. A wipe of all customers took the
 * names of people whom nobody had registered, too: after one, they come back with them.
 */
export function nameAgain(copy: Copy, customers: readonly number[], wasWiped: boolean): void {
  // Without a customer nothing happens, even when wasWiped is true.
  if (!customers.length) return
  const again = (table: string, by: string, wiped: readonly string[], isTheirs: string) => {
    const columns = copy.columns(table)
    const given = wiped.filter(column => columns.includes(column))
    // The pairing needs both the link and created_at, so a table lacking either is passed over
    // whole, while a single missing wiped column is merely dropped.
    if (!given.length || ![by, 'created_at'].every(column => columns.includes(column))) return
    const all = (side: string) => `(${given.map(column => `${side}.${column}`).join(', ')})`
    // IS NOT compares nulls as values, so rows that already agree stay untouched. The one
    // placeholder in isTheirs takes the customer list, so each condition must contain exactly one.
    copy
      .run(
        `UPDATE main.${table} AS h
         SET ${given.map(name => `${name} = CASE WHEN ${isWiped(name)} THEN s.${name} ELSE h.${name} END`).join(', ')}
         FROM ${source}.${table} s
         WHERE s.rowid = h.rowid AND s.created_at = h.created_at AND ${all('h')} IS NOT ${all('s')} AND ${isTheirs}`,
      )
      .run(JSON.stringify(customers))
  }
  const among = (column: string) =>
    `(${column} IN (SELECT value FROM json_each(?))${wasWiped ? ` OR ${column} IS NULL` : ''})`
  // A row that has since been given to customer 7 while the copy says 3 is skipped; one whose
  // customer_id is null here passes.
  for (const [table, wiped] of Object.entries(named))
    again(
      table,
      'customer_id',
      wiped,
      `COALESCE(h.customer_id, s.customer_id) IS s.customer_id AND ${among('s.customer_id')}`,
    )
  // The parent is looked up in the copy, because the record here may have lost its customer_id in
  // the same wipe.
  for (const { table, by, record, wiped } of namedThrough)
    if (!record) again(table, by, wiped, among(`s.${by}`))
    else if (copy.columns(record).includes('customer_id'))
      again(table, by, wiped, `s.${by} IN (SELECT id FROM ${source}.${record} WHERE ${among('customer_id')})`)
}
