import { randomUUID } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { cents } from '../../../common/pricing/rounding'
import { digitsOf } from '../../../common/text'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import type { Db } from '../../database/connection'
import { saleDiscountAuthorizations } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'

export type DiscountAuthorization = RowOf<typeof saleDiscountAuthorizations>

const validMs = 12 * 60 * 60 * 1000

/** Only its digest is stored: whoever reads the database cannot give a discount with it. */
export const tokenHash = (token: string): string => sha256(token)

type Request = { pin?: unknown; message?: unknown; amount?: unknown; reason?: unknown }

/** An owner or administrator allows one discount of one amount on one sale of the person at the till. */
export function authorizeDiscount({ pin, message, amount, reason }: Request) {
  const approver = authorizeOwnerAdminPin(pin, 'aplicar ou remover o desconto da venda')
  const { db } = state
  const operatorId = state.currentOperator?.id ?? 0
  const allowed = cents(amount)
  statement(db, 'DELETE FROM sale_discount_authorizations WHERE expires_at <= ? OR used_at IS NOT NULL').run(Date.now())
  const token = allowed > 0 ? randomUUID() : ''
  const expires = Date.now() + validMs
  if (token)
    insertRow(db, saleDiscountAuthorizations, {
      token_hash: tokenHash(token),
      operator_id: operatorId,
      approver_id: approver.id,
      amount_cents: toCents(allowed),
      expires_at: expires,
      created_at: now(),
    })
  const expiresAt = token ? new Date(expires).toISOString() : ''
  audit(approver.id, 'sale.discount_authorized', {
    operatorId,
    message,
    amount: allowed,
    reason: textOf(reason),
    token: token.slice(-8),
    expiresAt,
  })
  return { ok: true as const, token, expiresAt, authorizedBy: approver.id, authorizedName: approver.name }
}

/* An agreement carries its discount until the money comes in: meanwhile no other sale may have it. */
const promised = new WeakMap<Db, Map<string, string>>()

export function promiseDiscount({ token_hash }: Pick<DiscountAuthorization, 'token_hash'>, requestId: string): void {
  const known = promised.get(state.db) ?? new Map<string, string>()
  promised.set(state.db, known.set(token_hash, requestId))
}

const usedUp = () =>
  new Error('A autorização administrativa deste desconto já foi utilizada ou expirou. Autorize novamente o desconto.')

type Discounted = { operatorId: number; amount: number; requestId: string }

/** The unused authorization behind a token, if it is this operator's and for exactly this amount. */
export function discountAuthorization(
  token: unknown,
  { operatorId, amount, requestId }: Discounted,
): DiscountAuthorization {
  const found = textOf(token)
    ? statement<DiscountAuthorization>(
        state.db,
        `SELECT * FROM sale_discount_authorizations
         WHERE token_hash = ? AND used_at IS NULL AND expires_at > ? AND operator_id = ? AND amount_cents = ?`,
      ).get(tokenHash(textOf(token)), Date.now(), operatorId, toCents(amount))
    : undefined
  if (!found)
    throw new Error(
      'O desconto manual não possui uma autorização administrativa válida. Abra “Desconto”, informe novamente o PIN e tente concluir a venda.',
    )
  if ((promised.get(state.db)?.get(found.token_hash) ?? requestId) !== requestId) throw usedUp()
  return found
}

/** Runs inside the sale's transaction: of two sales with one authorization only one is stored. */
export function consumeDiscountAuthorization(
  authorization: Pick<DiscountAuthorization, 'token_hash'>,
  stamp: string,
): void {
  const used = statement(
    state.db,
    'UPDATE sale_discount_authorizations SET used_at = ? WHERE token_hash = ? AND used_at IS NULL AND expires_at > ?',
  ).run(stamp, authorization.token_hash, Date.now())
  if (!used.changes) throw usedUp()
}

/** An owner or administrator allows that everything in the current cart is thrown away. Changes no stored sale. */
export function authorizeClearSale({ pin, itemCount, total }: { pin?: unknown; itemCount?: unknown; total?: unknown }) {
  const approver = authorizeOwnerAdminPin(digitsOf(pin), 'limpar a venda atual')
  audit(approver.id, 'pos.sale_cleared.authorized', { operatorId: state.currentOperator?.id ?? null, itemCount, total })
  return { ok: true as const, authorizedBy: approver.id }
}
