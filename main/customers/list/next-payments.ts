import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { owed } from './debts'
import type { CustomerNextPayment } from './types'

type Row = CustomerNextPayment & { customerId: number }

/** What each of these customers has to pay first; who owes nothing is missing. */
export function nextPayments(customerIds: readonly number[]): Map<number, CustomerNextPayment> {
  const rows = statement<Row>(
    state.db,
    `SELECT customer_id AS customerId, id, kind, number, count, amount, paid_amount AS paidAmount,
       ROUND(remaining, 2) AS remaining, COALESCE(due_date, '') AS dueDate
     FROM (SELECT *, ROW_NUMBER() OVER (PARTITION BY customer_id
         ORDER BY COALESCE(due_date, '') = '', due_date, kind, id) AS place
       FROM (${owed('ids')}) WHERE ROUND(remaining, 2) > 0)
     WHERE place = 1`,
  ).all({ ids: JSON.stringify(customerIds), today: businessDate() })
  return new Map(rows.map(({ customerId, ...payment }) => [customerId, payment]))
}
