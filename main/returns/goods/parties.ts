/*
 * Finds the stored customer and sale behind an asked return and refuses pairs that do not fit,
 * before the return is written.
 */
import type { customers } from '../../database/schema/customers'
import type { sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { containersById } from '../containers/settle'
import type { AskedReturn } from './request'

type Customer = RowOf<typeof customers>
type Sale = RowOf<typeof sales>

export type Parties = { customer: Customer | undefined; sale: Sale | undefined }

/** Who brings the goods back, and of which sale they are. */
export function partiesOf({ type, customerId, saleId, lines }: AskedReturn): Parties {
  const chosen = customerById(customerId, "AND active = 1 AND COALESCE(deleted_at, '') = ''")
  // One line without owed containers is enough to demand a customer who is active and not deleted.
  if (type !== 'internal' && !chosen && lines.some(line => !line.returnableId))
    throw new Error('Selecione o cliente que está devolvendo o produto.')
  const sale = saleId ? saleById(saleId) : undefined
  // A sale without a customer of its own passes with whichever customer was chosen.
  if (sale && customerId && sale.customer_id && sale.customer_id !== customerId)
    throw new Error('A venda escolhida pertence a outro cliente.')

  // Who owes containers may bring them back, whatever became of the customer's record.
  const owed = chosen ? undefined : containersById(lines[0]?.returnableId ?? 0)
  // The first line's debtor stands for the whole return; takeIn later refuses a line whose
  // containers somebody else owes.
  const customer = chosen ?? (owed && customerById(owed.customer_id))
  if (type !== 'internal' && !customer) throw new Error('Não foi possível localizar o cliente desta pendência.')
  return { customer, sale }
}

/**
 * The condition becomes part of the SQL text, so pass constants only, never values from a request.
 */
const customerById = (id: number, condition = ''): Customer | undefined =>
  statement<Customer>(state.db, `SELECT * FROM customers WHERE id = ? ${condition}`).get(id)

function saleById(id: number): Sale {
  const sale = statement<Sale>(state.db, 'SELECT * FROM sales WHERE id = ?').get(id)
  if (!sale) throw new Error('A venda vinculada não foi encontrada.')
  return sale
}
