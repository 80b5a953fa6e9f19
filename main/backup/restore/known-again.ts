import { type Copy, source } from './copy'

/** What a wipe of the customers writes in place of their names. */
const removed = 'Cliente removido'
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
  technical_service_orders: ['customer_id', ...person, 'device_password'],
  gas_orders522: ['customer_id', 'customer_json', 'checkout_json'],
}

const isWiped = (column: string) =>
  column.endsWith('_json')
    ? `iif(json_valid(h.${column}), '${removed}' IN (h.${column} ->> 'name', h.${column} ->> 'customerName'), FALSE)`
    : `COALESCE(h.${column}, '') IN ('', '${removed}')`

/** Records that stayed here know their customers again; what was written since is left alone. */
export function nameAgain(copy: Copy, customers: readonly number[]): void {
  if (!customers.length) return
  for (const [table, wiped] of Object.entries(named)) {
    const columns = copy.columns(table)
    if (!['customer_id', 'created_at'].every(column => columns.includes(column))) continue
    const given = wiped
      .filter(column => columns.includes(column))
      .map(name => `${name} = CASE WHEN ${isWiped(name)} THEN s.${name} ELSE h.${name} END`)
    copy
      .run(
        `UPDATE main.${table} AS h SET ${given.join(', ')} FROM ${source}.${table} s
         WHERE s.id = h.id AND s.created_at = h.created_at AND COALESCE(h.customer_id, s.customer_id) = s.customer_id
           AND s.customer_id IN (SELECT value FROM json_each(?))`,
      )
      .run(JSON.stringify(customers))
  }
}
