import type { customerReturnables } from '../../database/schema/customers'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type Deposit = Pick<RowOf<typeof customerReturnables>, 'id' | 'sale_item_id' | 'return_product_id' | 'status'>

/** For each line that is the deposit of a container, what the customer owes for it: it follows the line of its product. */
export function depositsOf(
  saleId: number,
  items: readonly { id: number; product_id: number | null }[],
): (Deposit | undefined)[] {
  const owed = statement<Deposit>(
    state.db,
    `SELECT id, sale_item_id, return_product_id, status FROM customer_returnables
     WHERE sale_id = ? AND deposit_mode = 'paid'`,
  ).all(saleId)
  return items.map(({ product_id }, at) =>
    owed.find(
      ({ sale_item_id, return_product_id }) => sale_item_id === items[at - 1]?.id && return_product_id === product_id,
    ),
  )
}
