import { assertBalanceReturns, restoreBalanceOfSale } from '../customers/balance/spend'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { assertVouchersReturn, restoreVouchersOfSale } from './money/vouchers/spend'
import { standingReturns } from './returned'

/** Whether goods of a sale were returned or exchanged. They are back already and must not come back twice. */
export const hasActiveReturn = (saleId: number): boolean =>
  statement(state.db, `SELECT 1 FROM ${standingReturns} WHERE s.id = ? LIMIT 1`).get(saleId) !== undefined

/** Whether the customer owes less for a sale because something of it came back. */
export const hasReturnedDebt = (saleId: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM ${standingReturns} LEFT JOIN sale_return_financials447 f ON f.return_id = r.id
       LEFT JOIN fashion_exchanges e ON e.return_id = r.id
     WHERE s.id = ? AND (f.debt_cents > 0 OR e.receipt_json ->> '$.debtReduction' > 0)`,
  ).get(saleId) !== undefined

/** More was taken off the customer's debt than there was: the rest had been let go. */
const forgiven = (all: string, json: string, path: string) =>
  `${all} > (SELECT TOTAL(value ->> '$.amountCents') FROM json_each(${json}, '${path}'))`

/**
 * Refuses that a debt is owed again once goods came back for what was let go of it: nobody was paid for them, and nobody
 * owes them.
 */
export function assertNotForgiven(saleId: number): void {
  const isThere = (sql: string) => statement(state.db, sql).get(saleId) !== undefined
  const returned = `SELECT 1 FROM sale_return_financials447 f JOIN product_returns r ON r.id = f.return_id AND r.status = 'active'
    WHERE f.sale_id = ? AND ${forgiven('f.debt_cents', 'f.debt_json', '$')}`
  if (isThere(returned))
    throw new Error('Mercadorias desta venda voltaram depois que a dívida foi cancelada. Cancele antes a devolução.')
  // Older receipts do not say which installments became less.
  const exchanged = `SELECT 1 FROM fashion_exchanges WHERE sale_id = ? AND receipt_json -> '$.debt' IS NOT NULL
    AND ${forgiven("ROUND((receipt_json ->> '$.debtReduction') * 100)", 'receipt_json', '$.debt')}`
  if (isThere(exchanged))
    throw new Error(
      'Peças desta venda foram trocadas depois que a dívida foi cancelada. Registre o que ainda é devido em “Lançar valor no fiado”.',
    )
}

/** Refuses to take a sale back while the credit that the customer paid it with could not go back. */
export function assertCustomerCreditReturns(saleId: number): void {
  assertVouchersReturn(saleId)
  assertBalanceReturns(saleId)
}

/** Gives the customer back what a cancelled sale took of their credit. Part of the caller's transaction. */
export function restoreCustomerCreditOfSale(saleId: number, stamp: string): void {
  restoreVouchersOfSale(saleId, stamp)
  restoreBalanceOfSale(saleId, stamp)
}
