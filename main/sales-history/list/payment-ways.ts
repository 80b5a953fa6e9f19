import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'

export type PaymentWay = { code: string; name: string }

const next = (condition: string) =>
  `(SELECT id FROM sale_payments next WHERE ${condition} ORDER BY method_name, method_code LIMIT 1)`

/** Every way in which something was ever paid. Goes from one to the next, past all payments of each. */
export const paymentWays = (db: Db): PaymentWay[] =>
  statement<PaymentWay>(
    db,
    `WITH RECURSIVE ways (id) AS (
       SELECT id FROM ${next('TRUE')}
       UNION ALL
       SELECT COALESCE(${next('next.method_name = last.method_name AND next.method_code > last.method_code')},
         ${next('next.method_name > last.method_name')})
       FROM ways JOIN sale_payments last USING (id))
     SELECT method_code AS code, method_name AS name FROM ways JOIN sale_payments USING (id)`,
  ).all()
