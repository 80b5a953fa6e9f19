/*
 * Takes a voucher through a sale: checked before charging, spent while the sale is stored, given
 * back when it is cancelled. Checking and spending both start from the reservation found for the
 * payment. Spending leaves a redemption row that ties voucher and sale together, and cancelling
 * works from the rows not yet reversed. Each change of a voucher's balance goes with an equal
 * movement of the customer's store credit, so the two must share one transaction.
 */
import { moveStoreCredit } from '../../../customers/balance/movement'
import { creditRedemptions } from '../../../database/schema/returns'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import type { CreditPayment } from '../types'
import { reservedVoucher } from './reserve'
import { assertIssuedHere, creditOperator, type Voucher, voucherById } from './voucher'

/** Asked before the rest of the sale is charged. Writes nothing. */
export function validateVoucher(payment: CreditPayment): void {
  const { voucher_id, amount_cents } = reservedVoucher(payment, 'iniciar a cobrança')
  const voucher = voucherById(voucher_id)
  // A voucher is spent whole: 3000 cents reserved on one that holds 5000 is refused. An unknown id
  // fails here too, as undefined is not 'active'.
  if (voucher?.status !== 'active' || voucher.balance_cents !== amount_cents)
    throw new Error('O crédito não tem mais esse saldo.')
  assertIssuedHere(voucher)
}

/** Spends a voucher. Part of the transaction that stores the sale. */
export function redeemVoucher({ saleId, stamp, ...payment }: CreditPayment & { saleId: number; stamp: string }): void {
  const { db } = state
  // Four writes follow, and a later one may throw. Without a transaction the voucher could be
  // emptied with no redemption to show for it.
  if (!db.inTransaction) throw new Error('O crédito precisa ser utilizado junto com a gravação da venda.')
  const reservation = reservedVoucher(payment, 'concluir a venda')
  const { token_hash, voucher_id, amount_cents, approved_by } = reservation
  const voucher = voucherById(voucher_id)
  if (voucher) assertIssuedHere(voucher)
  // Status and balance are tested again inside the UPDATE, so a voucher spent or changed since the
  // reservation matches no row and counts as zero changes.
  const spent = statement(
    db,
    `UPDATE customer_credit_vouchers447 SET balance_cents = 0, status = 'redeemed'
     WHERE id = ? AND status = 'active' AND balance_cents = ?`,
  ).run(voucher_id, amount_cents)
  if (!voucher || spent.changes !== 1)
    throw new Error('O crédito não tem mais esse saldo. Confira o valor antes de cobrar.')
  // Once used_sale_id is set, the authorization no longer counts as reserved in the voucher lists.
  statement(db, 'UPDATE customer_credit_authorizations447 SET used_sale_id = ? WHERE token_hash = ?').run(
    saleId,
    token_hash,
  )
  const operator = creditOperator()
  insertRow(db, creditRedemptions, {
    voucher_id,
    sale_id: saleId,
    amount_cents,
    token_hash,
    operator_id: operator.id,
    approved_by,
    created_at: stamp,
  })
  moveStoreCredit(voucher.customer_id, {
    cents: -amount_cents,
    type: 'debit',
    note: `Crédito ${voucher.code} utilizado na venda ${saleId}`,
    by: approved_by ?? operator.id,
    stamp,
  })
}

type Use = Pick<RowOf<typeof creditRedemptions>, 'id' | 'amount_cents'> & { voucher: Voucher }

/** What a sale took of vouchers and still has. */
const usesOfSale = (saleId: number): Use[] =>
  statement<RowOf<typeof creditRedemptions>>(
    state.db,
    'SELECT * FROM customer_credit_redemptions447 WHERE sale_id = ? AND reversed_at IS NULL',
  )
    .all(saleId)
    .flatMap(({ id, amount_cents, voucher_id }) => {
      const voucher = voucherById(voucher_id)
      return voucher ? [{ id, amount_cents, voucher }] : []
    })

/** Refuses to cancel a sale whose vouchers only another register could give back. */
export function assertVouchersReturn(saleId: number): void {
  const uses = usesOfSale(saleId)
  // Without vouchers to give back, nobody has to be logged in.
  if (!uses.length) return
  // Called for its error alone: the credit movement needs an operator to name.
  creditOperator()
  for (const { voucher } of uses) assertIssuedHere(voucher)
}

/** Gives a cancelled sale's vouchers back, to be spent again. Part of the transaction that cancels it. */
export function restoreVouchersOfSale(saleId: number, stamp: string): void {
  const { db } = state
  // Checks each voucher before the first write.
  assertVouchersReturn(saleId)
  // Reversed redemptions are not read, so a second call credits nothing twice.
  for (const { id, amount_cents, voucher } of usesOfSale(saleId)) {
    statement(
      db,
      "UPDATE customer_credit_vouchers447 SET balance_cents = balance_cents + ?, status = 'active' WHERE id = ?",
    ).run(amount_cents, voucher.id)
    statement(db, 'UPDATE customer_credit_redemptions447 SET reversed_at = ? WHERE id = ?').run(stamp, id)
    moveStoreCredit(voucher.customer_id, {
      cents: amount_cents,
      type: 'credit',
      note: `Crédito restaurado pelo cancelamento da venda ${saleId}`,
      by: creditOperator().id,
      stamp,
    })
  }
}
