import { balanceOperator, customerBalance } from '../customers/balance/figures'
import { reserveBalance, reservedBalance } from '../customers/balance/reserve'
import { redeemBalance } from '../customers/balance/spend'
import { state } from '../frame/state'
import { holdReservation, isBalanceToken, keepReservations, releaseReservation } from './money/reservations'
import {
  type BalanceSource,
  balanceSourceId,
  type CreditAuthorization,
  type CreditPayment,
  type CreditRequest,
  type CreditSource,
} from './money/types'
import { reserveVoucher } from './money/vouchers/reserve'
import { redeemVoucher, validateVoucher } from './money/vouchers/spend'
import { creditOperator, vouchersOfCustomer } from './money/vouchers/voucher'

/*
 * What a customer may pay with beside money: vouchers of returned goods and the balance that earlier payments left. The
 * till treats both alike; a token tells which of them it is for.
 */

/** What a customer may pay with: the own balance first, then the vouchers of returns. */
export function creditSources(customerId: number): CreditSource[] {
  creditOperator()
  const vouchers = vouchersOfCustomer(customerId)
  const { balance, available, reserved, canUse, message, customerId: id } = customerBalance(customerId)
  if (!(balance > 0)) return vouchers
  const own: BalanceSource = {
    id: balanceSourceId,
    type: 'balance',
    customerId: id,
    balance,
    available,
    reserved,
    canUse,
    returnNumber: 'Saldo do cadastro',
    saleNumber: 'pagamentos anteriores',
    register: 'Host',
    message,
  }
  return [own, ...vouchers]
}

/** Reserves credit for one sale, against its code or an administrator's PIN. */
export function authorizeCredit(request: CreditRequest): CreditAuthorization {
  if (!('voucherId' in request) || Number(request.voucherId) !== balanceSourceId) return reserveVoucher(request)
  const { customerId, amount, maxAmount, adminPin, replaceToken } = request
  const reserved = reserveBalance({ customerId, amount, maxAmount, adminPin, ...(replaceToken && { replaceToken }) })
  return { ...reserved, voucher: { id: balanceSourceId, type: 'balance' } }
}

/** Asked before anything else of the sale is charged. */
export function validateCredit(payment: CreditPayment): { ok: true } {
  if (isBalanceToken(payment.token)) reservedBalance(payment)
  else validateVoucher(payment)
  return { ok: true }
}

/** The sale is paid without it after all. What a charge still waits with stays reserved: `keepCreditOfCharges` frees that. */
export function releaseCredit({ token }: { token: string }): { ok: true } {
  if (isBalanceToken(token)) balanceOperator()
  else creditOperator()
  releaseReservation(token)
  return { ok: true }
}

/** The rest of a sale is about to be paid outside the drawer: until that is over, nobody else spends its credit. */
export const holdCredit = (tokens: readonly string[]): void => tokens.filter(Boolean).forEach(holdReservation)

type TillCredit = { operatorId: number; tokens: readonly string[]; begins?: boolean }

/**
 * The till tells which credit its payments still name, whenever one of them is over: what else was held for that operator's
 * charges is free again. Where the operator only begins, nothing else is being paid at all, as after a power cut.
 */
export function keepCreditOfCharges({ operatorId, tokens, begins }: TillCredit): { ok: true } {
  // Somebody else may have come meanwhile, with payments of their own.
  if (operatorId === state.currentOperator?.id && Array.isArray(tokens))
    keepReservations(tokens, { heldOnly: begins !== true })
  return { ok: true }
}

type Use = { token: string; amount: number; customerId: number | null; saleId: number; stamp: string }

/** Pays a part of a sale with credit that the customer has. Runs inside the sale's transaction. */
export const redeem = (use: Use): void => (isBalanceToken(use.token) ? redeemBalance(use) : redeemVoucher(use))
