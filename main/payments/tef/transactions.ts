/*
 * Reads and writes the stored TEF transactions, and decides which of them somebody has to look at.
 * Lookups give raw rows for use inside the main process; the lists pass through
 * tefTransactionPublic before they leave it. One condition serves both the list and the count of
 * open cases, so the two agree. All work on the database in the shared state except
 * reviewInterruptedPayments, which is handed its own.
 */
import { textOf } from '../../../common/fields'
import type { Db } from '../../database/connection'
import type { tefTransactions } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { tenantTransitionError } from '../../frame/tenant-context'

export type TefRow = RowOf<typeof tefTransactions>
export type TefReference = { transactionId?: number | null; id?: number | null; providerReference?: string | null }

/**
 * The company whose transaction is at the terminal. Taken before it is waited for and called before anything is written:
 * the customer takes minutes, and a login that was renewed meanwhile changes nothing.
 */
export function companyAtTerminal(): () => void {
  // The path stands for the company: it stays the same when a login is renewed and differs after a
  // switch. A database that has been closed fails the check as well.
  const path = state.databasePath
  return () => {
    if (!state.databaseOpen || state.databasePath !== path) throw tenantTransitionError()
  }
}

export const storedTransaction = (id: number): TefRow | undefined =>
  statement<TefRow>(state.db, 'SELECT * FROM tef_transactions WHERE id = ?').get(id)

/**
 * The id goes first, and the reference is tried when no row has that id. An empty reference is not
 * searched for, and of several rows with the same one the newest is taken.
 */
export function tefFindTransaction({ transactionId, id, providerReference }: TefReference): TefRow {
  const reference = textOf(providerReference)
  const row =
    storedTransaction(Number(transactionId || id) || 0) ??
    (reference
      ? statement<TefRow>(
          state.db,
          'SELECT * FROM tef_transactions WHERE provider_reference = ? ORDER BY id DESC LIMIT 1',
        ).get(reference)
      : undefined)
  if (!row) throw new Error('Transação TEF não encontrada.')
  return row
}

export function updateTransaction(id: number, values: Partial<TefRow>): void {
  const columns = Object.keys(values)
  statement(
    state.db,
    `UPDATE tef_transactions SET ${columns.map(column => `${column} = @${column}`).join(', ')} WHERE id = @id`,
  ).run({ ...values, id })
}

/** A transaction as it leaves the main process. */
export function tefTransactionPublic(row: TefRow) {
  // Empty columns leave as an empty string, 0 or a default, so the receiver need not handle null,
  // except for a missing sale.
  return {
    id: row.id || 0,
    saleId: row.sale_id || null,
    saleRef: row.sale_ref || '',
    paymentType: row.payment_type || '',
    amountCents: row.amount_cents || 0,
    installments: row.installments || 1,
    provider: row.provider || '',
    providerReference: row.provider_reference || '',
    nsu: row.nsu || '',
    hostNsu: row.host_nsu || '',
    authorizationCode: row.authorization_code || '',
    cardBrand: row.card_brand || '',
    cardLast4: row.card_last4 || '',
    networkName: row.network_name || '',
    functionCode: row.function_code || '',
    pendingKey: row.pending_key || '',
    receiptCustomer: row.receipt_customer || '',
    receiptMerchant: row.receipt_merchant || '',
    terminalCode: row.terminal_code || '',
    storeCode: row.store_code || '',
    environment: row.environment || 'homologation',
    confirmationStatus: row.confirmation_status || 'not_required',
    confirmationAttempts: row.confirmation_attempts || 0,
    status: row.status || '',
    message: row.message || '',
    operatorName: row.operator_name || '',
    createdAt: row.created_at || '',
    updatedAt: row.updated_at || '',
    confirmedAt: row.confirmed_at || '',
    reversedAt: row.reversed_at || '',
    cancelledAt: row.cancelled_at || '',
  }
}
export type TefTransaction = ReturnType<typeof tefTransactionPublic>

/** Somebody must look at these: nobody said for certain what became of them. */
const awaitsReview = "(status = 'pending_confirmation' OR confirmation_status IN ('pending', 'unknown'))"

export const pendingTransactions = (): TefTransaction[] =>
  statement<TefRow>(state.db, `SELECT * FROM tef_transactions WHERE ${awaitsReview} ORDER BY created_at, id`)
    .all()
    .map(tefTransactionPublic)

export const pendingCount = (): number =>
  statement<{ count: number }>(state.db, `SELECT COUNT(*) AS count FROM tef_transactions WHERE ${awaitsReview}`).get()!
    .count

/**
 * Between 1 and 500 rows, newest first. A limit that is missing, 0 or no number gives 100; 900
 * gives 500 and -5 gives 1.
 */
export const recentTransactions = ({ limit }: { limit?: number } = {}): TefTransaction[] =>
  statement<TefRow>(state.db, 'SELECT * FROM tef_transactions ORDER BY id DESC LIMIT ?')
    .all(Math.min(500, Math.max(1, Math.trunc(Number(limit) || 100))))
    .map(tefTransactionPublic)

/** The program ended while a customer stood at the terminal. Whether the card was charged, only the terminal knows. */
export function reviewInterruptedPayments(db: Db): void {
  // A payment now at the terminal looks the same as an interrupted one, so this must run before
  // the first payment starts. Running it twice is harmless: changed rows no longer match.
  db.prepare(
    `UPDATE tef_transactions SET status = 'pending_confirmation', confirmation_status = 'unknown', updated_at = ?,
       message = 'O PDV foi fechado durante o pagamento. Confira o comprovante do Pin Pad.'
     WHERE status = 'pending' AND confirmation_status = 'not_required'`,
  ).run(now())
}
