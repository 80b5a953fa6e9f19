import { randomBytes } from 'node:crypto'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'

/*
 * Credit that pays a part of a sale is reserved for it under a token that only the till knows. Vouchers and the customer's
 * own balance are reserved in the same way, each in a table of its own.
 */

const reservedMs = 20 * 60 * 1000

/**
 * Somebody is paying the rest outside the drawer, and the credit waits for that: over a weekend too, but not for ever, or
 * an operator who never comes back would keep it from the customer.
 */
const heldMs = 7 * 24 * 60 * 60 * 1000

/** No other reservation lasts beyond this moment. */
const heldFrom = () => Date.now() + reservedMs

const balanceMark = 'SC530-'
export const isBalanceToken = (token: unknown): boolean => String(token ?? '').startsWith(balanceMark)

const tables = ['customer_credit_authorizations447', 'customer_balance_authorizations530'] as const
const tableOf = (token: unknown) => tables[isBalanceToken(token) ? 1 : 0]

export const reservationHash = (token: unknown): string => sha256(String(token ?? ''))

/** For somebody who has just been allowed to spend it. */
export function newReservation(of: 'voucher' | 'balance') {
  const token = (of === 'balance' ? balanceMark : '') + randomBytes(32).toString('hex')
  return { token, token_hash: reservationHash(token), expires_at: Date.now() + reservedMs }
}

export const isHeld = ({ expires_at }: { expires_at: number }): boolean => expires_at > heldFrom()

type Reservation = { operator_id: number; amount_cents: number; expires_at: number; used_sale_id: number | null }

/**
 * Whether a reservation still pays this amount. What a charge was agreed with was checked then: whoever finishes that sale,
 * and whatever became of its customer meanwhile, the money has come in.
 */
export const stillPays = (
  reservation: Reservation,
  { cents, customerFits }: { cents: number; customerFits: boolean },
): boolean =>
  reservation.used_sale_id === null &&
  reservation.amount_cents === cents &&
  reservation.expires_at > Date.now() &&
  (isHeld(reservation) || (reservation.operator_id === state.currentOperator?.id && customerFits))

/** Gives back what the current operator has reserved and not used. Credit that a charge waits with stays reserved. */
export function releaseReservation(token: unknown, { alsoHeld = false } = {}): void {
  statement(
    state.db,
    `UPDATE ${tableOf(token)} SET expires_at = 0
     WHERE token_hash = ? AND operator_id = ? AND used_sale_id IS NULL AND (? OR expires_at <= ?)`,
  ).run(reservationHash(token), state.currentOperator?.id ?? 0, alsoHeld ? 1 : 0, heldFrom())
}

/** Before money for the rest of a sale is asked for outside the drawer. */
export function holdReservation(token: string): void {
  statement(
    state.db,
    `UPDATE ${tableOf(token)} SET expires_at = ? WHERE token_hash = ? AND used_sale_id IS NULL AND expires_at > ?`,
  ).run(Date.now() + heldMs, reservationHash(token), Date.now())
}

/**
 * Frees what the current operator's charges held, but for those that are still waited for; what nobody has charged yet only
 * where asked.
 */
export function keepReservations(tokens: readonly unknown[], { heldOnly }: { heldOnly: boolean }): void {
  const kept = JSON.stringify(tokens.map(reservationHash))
  for (const table of tables)
    statement(
      state.db,
      `UPDATE ${table} SET expires_at = 0 WHERE operator_id = ? AND used_sale_id IS NULL AND expires_at > ?
         AND token_hash NOT IN (SELECT value FROM json_each(?))`,
    ).run(state.currentOperator?.id ?? 0, heldOnly ? heldFrom() : Date.now(), kept)
}
