import type { customerReturnables, productReturns } from '../database/schema/customers'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'

export type ListedReturnable = RowOf<typeof customerReturnables> & {
  sale_number: string | null
  sale_status: string | null
  /** The container's product is gone: what is owed can be closed, but nothing comes back into stock. */
  product_unavailable: 0 | 1
  quantity_remaining: number
  overdue: 0 | 1
}

export type ListedReturn = RowOf<typeof productReturns> & {
  sale_number: string | null
  item_count: number
  product_names: string
}

type OfCustomer = { customerId: number; limit?: number }

/** The containers that a customer took home; what is still owed comes first, by its date. */
export const listCustomerReturnables = ({ customerId, limit = 500 }: OfCustomer): ListedReturnable[] =>
  statement<ListedReturnable>(
    state.db,
    `SELECT r.*, s.number AS sale_number, s.status AS sale_status,
       p.id IS NULL OR p.active = 0 OR COALESCE(p.deleted_at, '') <> '' AS product_unavailable,
       ROUND(MAX(0, r.quantity_expected - r.quantity_returned), 6) AS quantity_remaining,
       r.status IN ('pending', 'partial') AND COALESCE(r.due_date, '') <> '' AND r.due_date < ? AS overdue
     FROM customer_returnables r
     LEFT JOIN sales s ON s.id = r.sale_id LEFT JOIN products p ON p.id = r.return_product_id
     WHERE r.customer_id = ?
     ORDER BY r.status NOT IN ('pending', 'partial'), COALESCE(r.due_date, '') = '', r.due_date, r.id DESC LIMIT ?`,
  ).all(businessDate(), customerId, limit)

/** What a customer brought back, the latest first. */
export const listProductReturns = ({ customerId, limit = 500 }: OfCustomer): ListedReturn[] =>
  // TODO(returns): what became of the money comes with each return.
  statement<ListedReturn>(
    state.db,
    `SELECT r.*, s.number AS sale_number, COUNT(i.id) AS item_count,
       COALESCE(GROUP_CONCAT(i.product_name, ', ' ORDER BY i.id), '') AS product_names
     FROM product_returns r
     LEFT JOIN sales s ON s.id = r.sale_id LEFT JOIN product_return_items i ON i.return_id = r.id
     WHERE r.customer_id = ? GROUP BY r.id ORDER BY r.id DESC LIMIT ?`,
  ).all(customerId, limit)
