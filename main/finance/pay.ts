/*
 * Takes one amount for several receivables and lets a request be repeated without paying again.
 * The input is first brought into one form and hashed. Inside a single durable step, a result
 * already stored under the request's id is returned; otherwise the open entries are loaded and
 * compared with what the operator saw, the amount is spread over them, and the result is audited
 * and stored with its hash. Balances are compared in cents, while the result carries decimal
 * amounts.
 */
import { calendarDay } from '../../common/dates'
import { textOf } from '../../common/fields'
import { toCents } from '../../common/money'
import type { Approver } from '../access/authorize'
import { owed } from '../credit/open-balance'
import { askedMethod, askedNote } from '../credit/receive/asked'
import { durably } from '../database/durable'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { businessDate, now } from '../frame/clock'
import { sha256 } from '../frame/sha256'
import { state } from '../frame/state'
import { allocate, balanceOf, type LedgerEntry, type PaymentAllocation } from './pay-installments'

export type PaymentBatch = {
  /** Of ledger entries. */
  ids: readonly number[]
  /** Made when the dialog opens: a request that is repeated pays once. */
  requestId: string
  amount: number
  paymentDate?: string
  paymentMethod?: string
  note?: string
  /** What the operator saw of each entry. */
  expected?: Readonly<Record<string, number>>
}

/** Stored under the request's id; receipts are made from it. */
export type PaymentBatchResult = {
  ok: true
  allocations: PaymentAllocation[]
  amount: number
  /** Of all selected entries. */
  remaining: number
  requestId: string
  type: 'receivable'
  paymentDate: string
  paymentMethod: string
  note: string
  authorizedBy: string
  createdAt: string
  receiptRef: { kind: 'finance'; id: string }
}

export const staleBatch = 'Identificação da baixa inválida. Abra o pagamento novamente.'

/**
 * Spreads one amount over entries of the ledger, the oldest due date first, and pays nothing twice. The entries are those
 * that mirror installments of store credit.
 */
export function payLedgerEntries(batch: PaymentBatch, approver: Approver): PaymentBatchResult {
  // The same selection has to give the same fingerprint in whatever order it was clicked: 7, 3, 7
  // becomes 3, 7. Duplicates would also break the comparison of counts in owedEntries.
  const ids = [...new Set(batch.ids.map(Number))].sort((one, other) => one - other)
  if (!ids.length || ids.some(id => !Number.isSafeInteger(id) || id <= 0))
    throw new Error('Selecione ao menos uma conta válida.')
  const requestId = textOf(batch.requestId)
  if (!/^[\w-]{12,100}$/.test(requestId)) throw new Error(staleBatch)
  const cents = toCents(batch.amount)
  if (cents <= 0) throw new Error('Informe um valor maior que zero.')
  const how = {
    paymentDate: paymentDateOf(batch.paymentDate),
    paymentMethod: askedMethod(batch.paymentMethod),
    note: askedNote(batch.note),
  }
  // Made from the cleaned values. The approver and the expected balances are left out, so a repeat
  // still matches if only those differ.
  const fingerprint = sha256(JSON.stringify([ids, cents, how.paymentDate, how.paymentMethod, how.note]))

  return durably(state.db, () => {
    const known = statement<{ fingerprint: string; result_json: string }>(
      state.db,
      'SELECT * FROM finance_payment_batches WHERE request_id = ?',
    ).get(requestId)
    if (known && known.fingerprint !== fingerprint) throw new Error('Esta baixa já foi registrada com outros dados.')
    // Returned before any balance is looked at: the first run may have settled these entries, and
    // owedEntries would then refuse them.
    if (known) return JSON.parse(known.result_json) as PaymentBatchResult

    const entries = owedEntries(ids, batch.expected)
    // In cents. Within this callback the name hides the imported helper that owedEntries puts into
    // its SQL.
    const owed = entries.reduce((sum, entry) => sum + balanceOf(entry), 0)
    // This also guarantees that allocate finds a place for the whole amount.
    if (cents > owed) throw new Error('O valor ultrapassa o saldo selecionado.')
    const stamp = now()
    const result: PaymentBatchResult = {
      ok: true,
      allocations: allocate(entries, cents, { ...how, requestId, approver, stamp }),
      amount: cents / 100,
      remaining: (owed - cents) / 100,
      requestId,
      type: 'receivable',
      ...how,
      authorizedBy: approver.name,
      createdAt: stamp,
      receiptRef: { kind: 'finance', id: requestId },
    }
    audit(approver.id, 'finance.batch_paid', result)
    // The values go in by position, so their order has to follow the table's columns.
    statement(state.db, 'INSERT INTO finance_payment_batches VALUES (?, ?, ?, ?)').run(
      requestId,
      fingerprint,
      JSON.stringify(result),
      stamp,
    )
    return result
  })
}

/**
 * An empty value means today's business date. Any other has to come back unchanged from
 * calendarDay, and it is compared with today as text, which works for dates that start with the
 * year.
 */
function paymentDateOf(value: unknown): string {
  const today = businessDate()
  const date = textOf(value) || today
  if (calendarDay(date) !== date || date > today) throw new Error('Informe uma data válida, até hoje.')
  return date
}

/**
 * The inner joins drop entries without an installment still owed, or whose debt is cancelled. The
 * sort order is the order of payment, with the id deciding between equal due dates.
 */
function owedEntries(ids: readonly number[], expected: PaymentBatch['expected']): LedgerEntry[] {
  const entries = statement<LedgerEntry>(
    state.db,
    `SELECT a.id, a.description, a.installment, i.id AS installment_id, i.due_date, i.amount, i.paid_amount,
       c.id AS credit_sale_id, c.sale_id, c.customer_id, customers.name AS customer_name
     FROM accounts a JOIN credit_installments i ON i.account_id = a.id AND ${owed('i.')}
       JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE a.id IN (SELECT value FROM json_each(?)) AND COALESCE(a.deleted_at, '') = '' ORDER BY i.due_date, a.id`,
  ).all(JSON.stringify(ids))
  // Relies on distinct ids: fewer rows than ids means that at least one entry was dropped by the
  // query.
  if (entries.length < ids.length) throw new Error('Uma conta foi quitada, cancelada ou removida. Atualize a seleção.')
  // An entry missing from the expected balances counts as changed. Without expected balances
  // nothing is compared.
  if (expected && entries.some(entry => !(entry.id in expected) || toCents(expected[entry.id]) !== balanceOf(entry)))
    throw new Error('Os saldos mudaram. Atualize a seleção antes de pagar.')
  return entries
}
