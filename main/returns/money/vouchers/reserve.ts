/*
 * Reserves a customer's voucher for one sale and later confirms that the reservation still pays. A
 * request names the voucher by code or by administrator PIN and id; the checks and the insert
 * share one transaction, and the caller gets a token of which only the hash is stored. Payments
 * come back with that token. A voucher is spent whole and has at most one open reservation at a
 * time.
 */
import { currency, toCents } from '../../../../common/money'
import { authorizeOwnerAdminPin } from '../../../access/authorize'
import { creditAuthorizations } from '../../../database/schema/returns'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import type { ProductReturn } from '../../records'
import { isHeld, newReservation, releaseReservation, reservationHash, stillPays } from '../reservations'
import type { CreditAuthorization, CreditPayment, CreditRequest } from '../types'
import { countCreditAttempt } from './attempts'
import { storedCode, voucherMark } from './code'
import {
  assertIssuedHere,
  creditOperator,
  issuedAt,
  registerOfReturn,
  shownVoucher,
  type Voucher,
  voucherById,
  vouchersOfCustomer,
} from './voucher'

export type VoucherReservation = RowOf<typeof creditAuthorizations>

/** Whoever has the code may spend a voucher; without it an administrator says so, and only for its customer's purchase. */
export function reserveVoucher(request: CreditRequest): CreditAuthorization {
  // Immediate takes the write lock at the start, so no other connection can reserve the voucher
  // between the check that it is free and the insert.
  return state.db
    .transaction(() => {
      const operator = creditOperator()
      // Counted before the lookup, so wrong codes count too. The count lives in memory and
      // survives the rollback of a refused request.
      countCreditAttempt(operator.id)
      const { voucher, approvedBy } = askedVoucher(request)
      if (!voucher) throw new Error(whyUnknown(request))
      assertIssuedHere(voucher)
      // Must come before `assertFree`: when the same voucher is authorized again, its old
      // reservation would block the new one. If a later check refuses, the rollback brings the old
      // one back.
      if (request.replaceToken) releaseReservation(request.replaceToken, { alsoHeld: true })
      assertFree(voucher)
      const cents = spentWhole(voucher.balance_cents, request)
      const { token, ...reservation } = newReservation('voucher')
      // The token is left out of the row; it leaves this function only in the returned value.
      insertRow(state.db, creditAuthorizations, {
        ...reservation,
        voucher_id: voucher.id!,
        customer_id: voucher.customer_id,
        operator_id: operator.id,
        approved_by: approvedBy,
        amount_cents: cents,
        auth_mode: approvedBy ? 'admin_pin' : 'code',
      })
      return { token, amount: cents / 100, voucher: shownVoucher(voucher.id!) }
    })
    .immediate()
}

/** Nobody but the register that issued a voucher has it; the others know which one that is. */
function whyUnknown(request: CreditRequest): string {
  const code = 'code' in request ? storedCode(request.code) : ''
  const issued = statement<ProductReturn>(
    state.db,
    "SELECT * FROM product_returns WHERE voucher_mark = ? AND status = 'active'",
  ).get(code && voucherMark(code))
  const register = code && issued && registerOfReturn(issued)
  return register ? issuedAt(register) : 'Código inválido ou crédito indisponível.'
}

/**
 * `approvedBy` is null when the code itself was shown, and that also decides the stored
 * `auth_mode`.
 */
type Asked = { voucher: Voucher | undefined; approvedBy: number | null }

function askedVoucher(request: CreditRequest): Asked {
  if ('adminPin' in request && request.adminPin) {
    const approver = authorizeOwnerAdminPin(request.adminPin, 'usar o crédito do cliente')
    // Searching only the customer's own vouchers keeps an approved PIN from opening another
    // customer's credit by its id.
    const listed = vouchersOfCustomer(request.customerId).find(({ id }) => id === Number(request.voucherId))
    return { voucher: listed && voucherById(listed.id), approvedBy: approver.id! }
  }
  const code = 'code' in request ? storedCode(request.code) : ''
  const voucher = statement<Voucher>(
    state.db,
    "SELECT * FROM customer_credit_vouchers447 WHERE code = ? AND status = 'active'",
  ).get(code)
  return { voucher, approvedBy: null }
}

/**
 * Open means neither used nor expired. Releasing sets `expires_at` to 0, which takes a reservation
 * out of this list at once.
 */
const openReservations = (voucherId: number): VoucherReservation[] =>
  statement<VoucherReservation>(
    state.db,
    `SELECT * FROM customer_credit_authorizations447
     WHERE voucher_id = ? AND used_sale_id IS NULL AND expires_at > ?`,
  ).all(voucherId, Date.now())

/** The rest of a sale is being paid outside the drawer, and counts on the voucher. */
export const isHeldByCharge = (voucherId: number): boolean => openReservations(voucherId).some(isHeld)

function assertFree(voucher: Voucher): void {
  if (openReservations(voucher.id!).length)
    throw new Error(
      'Este código está reservado em outra venda. Retire o crédito nessa venda ou aguarde a reserva expirar. Ele ainda não foi descontado.',
    )
}

/** There is no change for a voucher: the sale must still owe at least as much. */
function spentWhole(balance: number, { amount, maxAmount }: CreditRequest): number {
  // Amounts arrive in currency units and are compared in cents. With a balance of 5000, an
  // `amount` of 50 passes and 30 is refused; a `maxAmount` of 40 is refused as well, since 4000 is
  // less than 5000. Either check is skipped when its value is not given.
  if (!(balance > 0)) throw new Error('Este código já foi utilizado ou não tem saldo.')
  const value = currency(balance / 100)
  if (amount !== undefined && toCents(amount) !== balance)
    throw new Error(`Use o crédito total de ${value} em uma única compra.`)
  if (maxAmount !== undefined && toCents(maxAmount) < balance)
    throw new Error(
      `O crédito de ${value} deve ser usado inteiro. O valor que falta pagar precisa ser igual ou maior; o saldo foi preservado.`,
    )
  return balance
}

/** The reservation behind a payment of the sale, or a refusal: credit has to be authorized again before `purpose`. */
export function reservedVoucher({ token, amount, customerId }: CreditPayment, purpose: string): VoucherReservation {
  // Only reads: the reservation is not marked as used here.
  creditOperator()
  const reservation = statement<VoucherReservation>(
    state.db,
    'SELECT * FROM customer_credit_authorizations447 WHERE token_hash = ?',
  ).get(reservationHash(token))
  // A reservation made by code fits any customer, one approved by PIN only its own. `stillPays`
  // ignores this, and who the operator is, once a charge holds the reservation.
  const customerFits = reservation?.auth_mode !== 'admin_pin' || reservation.customer_id === Number(customerId)
  if (!reservation || !stillPays(reservation, { cents: toCents(amount), customerFits }))
    throw new Error(`Autorize novamente o crédito do cliente antes de ${purpose}.`)
  return reservation
}
