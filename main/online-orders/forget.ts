import { statement } from '../database/statements'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'

const person = ['phone', 'email', 'document']
const place = [
  'address',
  'street',
  'number',
  'complement',
  'neighborhood',
  'city',
  'state',
  'zip',
  'reference',
  'floor',
]
const told = ['customer', ...person.map(field => `customer_${field}`), ...place.map(field => `shipping_${field}`)]

/** The cloud still has the orders that are cleaned away here: those that are over do not come back with its history. */
export function forgetOrdersSoFar(): void {
  const newest = statement<number | null>(state.db, 'SELECT max(remote_id) FROM online_order_inbox').pluck().get()
  if (newest) setSetting('online_orders_forgotten_id', newest)
}

/** Who ordered is forgotten; what was ordered stays. */
export function forgetOrderCustomers(): void {
  forgetOrdersSoFar()
  statement(
    state.db,
    `UPDATE online_order_inbox SET customer_name = 'Cliente removido',
       ${person.map(field => `customer_${field} = ''`).join()},
       order_json = iif(json_valid(order_json), json_set(json_remove(order_json,
         ${told.map(field => `'$.${field}'`).join()}), '$.customer_name', 'Cliente removido'), '{}')`,
  ).run()
}
