/*
 * Takes reserved balance when a sale is stored and gives it back when that sale is cancelled. Both
 * work inside the caller's transaction and change the money through moveStoreCredit. The
 * reservation row carries the state between them: used_sale_id ties it to the sale, restored_at
 * closes it.
 */
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { assertBalanceHere, balanceOperator } from './figures'
import { moveStoreCredit } from './movement'
import { type BalanceReservation, reservedBalance } from './reserve'

type Use = { token: string; amount: number; customerId: number | null; saleId: number; stamp: string }

/** Takes what was reserved. Part of the transaction that stores the sale. */
export function redeemBalance({ saleId, stamp, ...payment }: Use): void {
  const { db } = state
  if (!db.inTransaction) throw new Error('O uso do saldo precisa ser gravado junto com a venda.')
  const { token_hash, customer_id, amount_cents, approved_by } = reservedBalance(payment)
  const left = moveStoreCredit(customer_id, {
    cents: -amount_cents,
    type: 'debit',
    note: `Saldo utilizado na venda ${saleId}`,
    by: approved_by,
    stamp,
  })
  // The debit has already been written here, so this error has to reach the caller's transaction
  // to be undone. Null means that the customer's row is gone.
  if (left === null || left < 0) throw new Error('Saldo insuficiente. A venda não foi gravada.')
  // From now on customerBalance no longer counts the row as reserved. With 50.00 and 30.00
  // reserved, 20.00 was available before the debit and still is after it.
  statement(
    db,
    'UPDATE customer_balance_authorizations530 SET used_sale_id = ? WHERE token_hash = ? AND used_sale_id IS NULL',
  ).run(saleId, token_hash)
}

const usedBySale = (saleId: number): BalanceReservation[] =>
  statement<BalanceReservation>(
    state.db,
    'SELECT * FROM customer_balance_authorizations530 WHERE used_sale_id = ? AND restored_at IS NULL',
  ).all(saleId)

/** Refuses to cancel a sale whose balance only another computer, or nobody, could give back. */
export function assertBalanceReturns(saleId: number): void {
  // A sale that used no balance can be cancelled without these two conditions.
  if (!usedBySale(saleId).length) return
  balanceOperator()
  assertBalanceHere()
}

/** Gives back what a cancelled sale took. Part of the transaction that cancels it. */
export function restoreBalanceOfSale(saleId: number, stamp: string): void {
  const { db } = state
  if (!db.inTransaction) throw new Error('O estorno do saldo precisa acompanhar o cancelamento.')
  // Also makes sure that somebody is signed in whenever there are rows, which the loop relies on
  // for the operator's id.
  assertBalanceReturns(saleId)
  for (const { token_hash, customer_id, amount_cents } of usedBySale(saleId)) {
    moveStoreCredit(customer_id, {
      cents: amount_cents,
      type: 'credit',
      note: `Saldo devolvido pelo cancelamento da venda ${saleId}`,
      by: state.currentOperator!.id,
      stamp,
    })
    // Takes the row out of usedBySale, so a second call gives nothing back again.
    statement(db, 'UPDATE customer_balance_authorizations530 SET restored_at = ? WHERE token_hash = ?').run(
      stamp,
      token_hash,
    )
  }
}
