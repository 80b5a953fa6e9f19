/*
 * Sets aside part of a customer's balance for one sale, and later checks that the reservation
 * still covers the payment made with it. reserveBalance stores a row and hands out a token;
 * reservedBalance finds that row again by the token's hash. The stored balance is not touched
 * here: an open reservation lowers what customerBalance calls available until it is used, released
 * or expired.
 */
import { toCents } from '../../../common/money'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { balanceAuthorizations } from '../../database/schema/returns'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import {
  isHeld,
  newReservation,
  releaseReservation,
  reservationHash,
  stillPays,
} from '../../returns/money/reservations'
import { countCreditAttempt } from '../../returns/money/vouchers/attempts'
import { assertBalanceHere, balanceOperator, customerBalance } from './figures'

export type BalanceReservation = RowOf<typeof balanceAuthorizations>

export type BalanceRequest = {
  customerId: unknown
  amount: unknown
  /** What is still to be paid in the sale. */
  maxAmount: unknown
  adminPin: unknown
  replaceToken?: string
}

/** An administrator lets a customer pay a part of one sale with what they have in favour. */
export function reserveBalance(request: BalanceRequest): { token: string; amount: number; customerId: number } {
  const { customerId, amount, maxAmount, adminPin, replaceToken } = request
  // Run as an immediate transaction, which takes the write lock before the first read, so no other
  // connection can change the balance between the check and the insert.
  return state.db
    .transaction(() => {
      const operator = balanceOperator()
      assertBalanceHere()
      countCreditAttempt(operator.id)
      const approver = authorizeOwnerAdminPin(adminPin, 'usar o crédito do cliente')
      // Goes before the balance is read. With 50.00 in favour and 30.00 in the old reservation, a
      // new one of 40.00 would otherwise find 20.00 available. If a later check throws, the
      // rollback brings the old one back.
      if (replaceToken) releaseReservation(replaceToken, { alsoHeld: true })
      const { customerId: id, available } = customerBalance(customerId)
      const cents = toCents(amount)
      // Written as a negation so that NaN is refused along with zero and negative amounts.
      if (!(cents > 0) || cents > toCents(available) || cents > toCents(maxAmount))
        throw new Error('Informe um valor disponível no saldo, até o restante desta compra.')
      const { token, ...reservation } = newReservation('balance')
      insertRow(state.db, balanceAuthorizations, {
        ...reservation,
        customer_id: id,
        operator_id: operator.id,
        approved_by: approver.id!,
        amount_cents: cents,
      })
      return { token, amount: cents / 100, customerId: id }
    })
    .immediate()
}

type Payment = { token: unknown; customerId?: unknown; amount: unknown }

/** The reservation behind a payment of the sale, as long as it can be kept. */
export function reservedBalance({ token, customerId, amount }: Payment): BalanceReservation {
  balanceOperator()
  assertBalanceHere()
  const reservation = statement<BalanceReservation>(
    state.db,
    'SELECT * FROM customer_balance_authorizations530 WHERE token_hash = ?',
  ).get(reservationHash(token))
  const payment = { cents: toCents(amount), customerFits: reservation?.customer_id === Number(customerId) }
  if (!reservation || !stillPays(reservation, payment))
    throw new Error('Autorize novamente o saldo do cliente para esta compra.')
  if (isHeld(reservation)) return reservation
  // This reservation is left out of the count, or it would stand in its own way: of 50.00 with
  // 30.00 reserved here, 20.00 would be left for a payment of 30.00.
  const { available } = customerBalance(reservation.customer_id, reservation.token_hash)
  if (toCents(available) < reservation.amount_cents)
    throw new Error('O saldo do cliente mudou. Confira novamente antes de receber.')
  return reservation
}
