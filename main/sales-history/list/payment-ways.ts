import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'

export type PaymentWay = { name: string; code: string; status: string }

const next = (condition: string) =>
  `(SELECT id FROM sale_payments next WHERE ${condition} ORDER BY method_name, method_code, status LIMIT 1)`
const sameName = 'next.method_name = last.method_name'
const sameCode = `${sameName} AND next.method_code = last.method_code`

/** Every way in which something was ever paid, and how that ended. Goes from one to the next, past all payments of each. */
export const paymentWays = (db: Db): PaymentWay[] =>
  statement<PaymentWay>(
    db,
    `WITH RECURSIVE ways (id) AS (
       SELECT id FROM ${next('TRUE')}
       UNION ALL
       SELECT COALESCE(${next(`${sameCode} AND next.status > last.status`)},
         ${next(`${sameName} AND next.method_code > last.method_code`)},
         ${next('next.method_name > last.method_name')})
       FROM ways JOIN sale_payments last USING (id))
     SELECT method_name AS name, method_code AS code, status FROM ways JOIN sale_payments USING (id)`,
  ).all()
