/*
 * Reads vouchers, says who may handle them and where, and shapes them for display. Checks and
 * spending work on the plain row, in cents. Lists go through one shared query that adds the
 * return, the sale and the reservations still open, and then through a mapping that turns cents
 * into currency units and cuts the code to its last four characters.
 */
import { idOf } from '../../../../common/fields'
import { hostCopyOf } from '../../../database/schema/history-names'
import type { creditVouchers } from '../../../database/schema/returns'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { deviceFingerprint } from '../../../frame/settings'
import { state } from '../../../frame/state'
import type { ProductReturn } from '../../records'
import { isHeld } from '../reservations'
import type { VoucherSource } from '../types'

export type Voucher = RowOf<typeof creditVouchers>

/**
 * Throws instead of returning nothing, so callers can use the id without a check of their own.
 */
export function creditOperator(): { id: number } {
  const operator = state.currentOperator
  if (!operator) throw new Error('Entre com seu PIN para continuar.')
  return operator
}

/** Only the computer that issued a voucher knows what is left of it. */
export function assertIssuedHere({ origin_device, origin_register }: Voucher): void {
  // The device decides, while the message names the register: another computer under the same
  // register name is refused as well.
  if (origin_device !== deviceFingerprint()) throw new Error(issuedAt(origin_register))
}

export const issuedAt = (register: string): string =>
  `Este crédito pertence ao caixa ${register}. Utilize o caixa de origem para conferir o saldo atualizado.`

/**
 * The register that answers for a return today. Of one that was replaced the Host hears through its sales, which come again
 * under the new name.
 */
export const registerOfReturn = (named: Pick<ProductReturn, 'sale_sync_uuid' | 'origin_register_code'>): string =>
  statement<string>(
    state.db,
    `SELECT origin_register_code FROM ${hostCopyOf('sales')}
     WHERE sync_uuid = @sale_sync_uuid AND sync_uuid <> '' AND origin_register_code <> ''`,
  )
    .pluck()
    .get(named) ??
  named.origin_register_code ??
  ''

/**
 * The whole row with its full code, or undefined for an unknown id.
 */
export const voucherById = (id: number): Voucher | undefined =>
  statement<Voucher>(state.db, 'SELECT * FROM customer_credit_vouchers447 WHERE id = ?').get(id)

/**
 * The sale number is null when the return has no sale here. Without open reservations the reserved
 * sum is 0, but the time is null.
 */
type ListedVoucher = Voucher & {
  return_number: string
  customer_name: string | null
  sale_number: string | null
  reserved_cents: number
  reserved_until: number | null
}

const open = 'voucher_id = v.id AND used_sale_id IS NULL AND expires_at > @now'

/**
 * Reservations are summed in subqueries because a join would repeat the voucher for each of them.
 * A voucher needs its return to be listed, but not a sale.
 */
const listed = `
  SELECT v.*, r.return_number, r.customer_name, s.number AS sale_number,
    (SELECT COALESCE(SUM(amount_cents), 0) FROM customer_credit_authorizations447 WHERE ${open}) AS reserved_cents,
    (SELECT MIN(expires_at) FROM customer_credit_authorizations447 WHERE ${open}) AS reserved_until
  FROM customer_credit_vouchers447 v JOIN product_returns r ON r.id = v.return_id LEFT JOIN sales s ON s.id = r.sale_id`

/** What a customer could spend, also at other registers, the oldest first. */
export const vouchersOfCustomer = (customerId: unknown): VoucherSource[] =>
  statement<ListedVoucher>(
    state.db,
    `${listed} WHERE v.customer_id = @id AND v.customer_id > 0 AND v.status = 'active' AND v.balance_cents > 0
       AND r.status = 'active' ORDER BY v.id`,
  )
    .all({ id: idOf(customerId), now: Date.now() })
    .map(shown)

/**
 * Unlike the customer's list this takes a voucher of whatever status, but the id must exist. A
 * balance of 5000 cents with 3000 reserved shows as 50, 30 reserved and 20 available.
 */
export const shownVoucher = (id: number): VoucherSource =>
  shown(statement<ListedVoucher>(state.db, `${listed} WHERE v.id = @id`).get({ id, now: Date.now() })!)

/** Without its code: whoever reads that can spend it. */
const shown = (voucher: ListedVoucher): VoucherSource => ({
  id: voucher.id!,
  customerId: voucher.customer_id,
  returnId: voucher.return_id,
  returnNumber: voucher.return_number,
  saleNumber: voucher.sale_number ?? '',
  customerName: voucher.customer_name ?? '',
  register: voucher.origin_register,
  createdAt: voucher.created_at,
  status: voucher.status,
  issued: voucher.issued_cents / 100,
  balance: voucher.balance_cents / 100,
  reserved: voucher.reserved_cents / 100,
  // Nobody knows how long a charge takes.
  reservedUntil: isHeld({ expires_at: voucher.reserved_until ?? 0 }) ? null : voucher.reserved_until,
  available: Math.max(0, voucher.balance_cents - voucher.reserved_cents) / 100,
  codeSuffix: voucher.code.slice(-4),
})
