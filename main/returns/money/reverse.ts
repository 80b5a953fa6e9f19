/*
 * Undoes what a return did with money, step by step, for the transaction that cancels the return.
 * The stored receipt of the return drives it: the refund is recovered, the voucher cancelled, the
 * debt restored, and then each sale part is told. A refusal is a thrown error, so steps already
 * done rely on the surrounding transaction to be rolled back.
 */
import { moveStoreCredit } from '../../customers/balance/movement'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { saleParts } from '../../sale/parts'
import type { ReturnCancellation } from '../goods/types'
import type { ProductReturn } from '../records'
import { restoreDebt } from './debt'
import { returnMoneyReceipt } from './receipt'
import { recoverRefund } from './refund'
import { isHeldByCharge } from './vouchers/reserve'
import { assertIssuedHere, creditOperator, registerOfReturn, type Voucher } from './vouchers/voucher'

/** Takes the money side of a return back, or refuses with the reason. Part of the transaction that cancels the return. */
export function reverseReturnMoney(returnId: number, stamp: string, request: ReturnCancellation): void {
  const settlement = returnMoneyReceipt(returnId)
  if (!settlement) {
    assertSettledHere(returnId)
    return
  }
  const { sale_id, customer_id, amount_cents: cents, disposition, debt_json } = settlement
  recoverRefund(returnId, request, stamp)
  cancelVoucher(returnId, stamp)
  restoreDebt(debt_json, customer_id, stamp)
  for (const part of saleParts) part.returned?.(sale_id, { returnId, cents, disposition, cancelled: true, stamp })
}

/** Of a return from another register only the outcome is known: what was paid there would stay paid. */
function assertSettledHere(returnId: number): void {
  // Without a completed refund nothing is found here, and the cancellation goes on with no money
  // to take back.
  const settled = statement<ProductReturn>(
    state.db,
    "SELECT * FROM product_returns WHERE id = ? AND refund_status = 'completed'",
  ).get(returnId)
  if (settled)
    throw new Error(`Esta devolução foi acertada no caixa ${registerOfReturn(settled)}. Cancele-a nesse caixa.`)
}

function cancelVoucher(returnId: number, stamp: string): void {
  const { db } = state
  const voucher = statement<Voucher>(db, 'SELECT * FROM customer_credit_vouchers447 WHERE return_id = ?').get(returnId)
  if (!voucher) return
  assertIssuedHere(voucher)
  // Only an untouched voucher can be taken back: issued at 5000 cents with 3000 left, it is
  // refused.
  if (voucher.balance_cents !== voucher.issued_cents)
    throw new Error('O crédito desta devolução já foi utilizado. Cancele primeiro a venda que utilizou o crédito.')
  // An ordinary reservation does not block this; only one extended for a charge does.
  if (isHeldByCharge(voucher.id!))
    throw new Error(
      'O crédito desta devolução está em uma venda que aguarda o pagamento. Conclua essa venda ou retire o crédito dela antes de cancelar.',
    )
  if (voucher.status !== 'active') return
  const operator = creditOperator()
  statement(db, "UPDATE customer_credit_vouchers447 SET status = 'cancelled', balance_cents = 0 WHERE id = ?").run(
    voucher.id,
  )
  // `voucher` was read before the update, so its balance is still the full amount: 5000 cents
  // issued become a movement of -5000.
  moveStoreCredit(voucher.customer_id, {
    cents: -voucher.balance_cents,
    type: 'reversal',
    note: `Cancelamento da devolução ${returnId}`,
    by: operator.id,
    stamp,
  })
}
