import type { Db } from '../../database/connection'
import { hostCopyOf } from '../../database/schema/history-names'
import { statement } from '../../database/statements'

export type PaymentWay = { name: string; code: string; status: string }

/** Goes from one way to the next, past all payments of each. */
function waysIn(payments: string): string {
  const next = (condition: string) =>
    `(SELECT id FROM ${payments} next WHERE ${condition} ORDER BY method_name, method_code, status LIMIT 1)`
  const sameName = 'next.method_name = last.method_name'
  const sameCode = `${sameName} AND next.method_code = last.method_code`
  return `WITH RECURSIVE ways (id) AS (
      SELECT id FROM ${next('TRUE')}
      UNION ALL
      SELECT COALESCE(${next(`${sameCode} AND next.status > last.status`)},
        ${next(`${sameName} AND next.method_code > last.method_code`)},
        ${next('next.method_name > last.method_name')})
      FROM ways JOIN ${payments} last USING (id))
    SELECT method_name AS name, method_code AS code, status FROM ways JOIN ${payments} USING (id)`
}

/** By their full names: of both tables at once, each step would sort all payments. */
const everywhere = ['sale_payments', hostCopyOf('sale_payments')].map(
  payments => `SELECT * FROM (${waysIn(`main.${payments}`)})`,
)

/** Every way in which something was ever paid, here or at the Host's other registers, and how that ended. */
export const paymentWays = (db: Db): PaymentWay[] =>
  statement<PaymentWay>(db, `${everywhere.join(' UNION ')} ORDER BY name, code, status`).all()
