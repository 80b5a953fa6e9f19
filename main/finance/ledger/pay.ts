/*
 * Turns one sum of money into payments on several ledger entries and keeps the result under the
 * request's id. The request is first brought to a fixed form and hashed; then, in one durable
 * step, a known id is answered from the stored result, or the entries are checked, paid, audited
 * and recorded. Amounts are compared in whole cents. The caller must bring an approver, since no
 * PIN is asked for here.
 */
import { calendarDay, isShopDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import type { LedgerEntry } from '../../../common/finance/ledger'
import type { PaymentBatch, PaymentBatchResult } from '../../../common/finance/payment'
import { toCents } from '../../../common/money'
import type { Approver } from '../../access/authorize'
import { assertOwnDebts } from '../../credit/owner/owner'
import { askedMethod, askedNote } from '../../credit/receive/asked'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { allocate } from './allocate'
import { askedCents } from './cents'
import { entriesOf, selectedIds } from './entry'
import { assertNotHostManaged } from './from-host'

export const staleBatch = 'Identificação da baixa inválida. Abra o pagamento novamente.'

/**
 * Spreads one amount over entries of the ledger, the oldest due date first, and pays nothing twice. The PIN is the caller's
 * to ask for.
 */
export function payLedgerEntries(batch: PaymentBatch, approver: Approver): PaymentBatchResult {
  const ids = selectedIds(batch.ids)
  const requestId = textOf(batch.requestId)
  // The id is what makes a repeat recognizable, so one that is missing or too short is refused: at
  // least 12 letters, digits, underscores or hyphens.
  if (!/^[\w-]{12,100}$/.test(requestId)) throw new Error(staleBatch)
  const cents = askedCents(batch.amount)
  if (cents <= 0) throw new Error('Informe um valor maior que zero.')
  const how = {
    paymentDate: paymentDateOf(batch.paymentDate),
    paymentMethod: askedMethod(batch.paymentMethod),
    note: askedNote(batch.note),
  }
  // Built from the cleaned values, so the order of the ids or a repeated one makes no difference.
  // The expected balances and the approver are left out: a repeat that differs only in these is
  // still the same payment.
  const fingerprint = sha256(JSON.stringify([ids, cents, how.paymentDate, how.paymentMethod, how.note]))

  return durably(state.db, () => {
    const known = statement<{ fingerprint: string; result_json: string }>(
      state.db,
      'SELECT * FROM finance_payment_batches WHERE request_id = ?',
    ).get(requestId)
    if (known && known.fingerprint !== fingerprint) throw new Error('Esta baixa já foi registrada com outros dados.')
    // This must stay ahead of the checks on balances. After a full payment the entries are no
    // longer owed, and a repeat would otherwise be refused instead of getting its result.
    if (known) return JSON.parse(known.result_json) as PaymentBatchResult

    const entries = owedEntries(ids, batch.expected)
    const owed = entries.reduce((sum, { remaining }) => sum + toCents(remaining), 0)
    // Both sides are in cents: for a debt of 120, an amount of 120.01 is 12001 against 12000 and
    // is refused.
    if (cents > owed) throw new Error('O valor ultrapassa o saldo selecionado.')
    const stamp = now()
    const result: PaymentBatchResult = {
      ok: true,
      allocations: allocate(entries, cents, { ...how, requestId, approver, stamp }),
      amount: cents / 100,
      remaining: (owed - cents) / 100,
      requestId,
      type: entries[0]!.type,
      ...how,
      authorizedBy: approver.name,
      createdAt: stamp,
      receiptRef: { kind: 'finance', id: requestId },
    }
    audit(approver.id, 'finance.batch_paid', result)
    // The values go in by position and must follow the order of the table's columns. The result is
    // stored whole, as a repeat gets exactly this back.
    statement(state.db, 'INSERT INTO finance_payment_batches VALUES (?, ?, ?, ?)').run(
      requestId,
      fingerprint,
      JSON.stringify(result),
      stamp,
    )
    return result
  })
}

function paymentDateOf(value: unknown): string {
  const today = businessDate()
  const date = textOf(value) || today
  // The date must come back unchanged from calendarDay, which 30 February does not. Once its form
  // is certain, comparing it as text with today is enough to refuse a later day.
  if (calendarDay(date) !== date || !isShopDay(date) || date > today)
    throw new Error('Informe uma data válida, até hoje.')
  return date
}

/** The selected entries in the order in which they are paid, or why they cannot be. */
function owedEntries(ids: readonly number[], expected: PaymentBatch['expected']): LedgerEntry[] {
  const entries = entriesOf(ids)
  const isOwed = ({ status, deleted_at, remaining }: LedgerEntry) =>
    ['open', 'overdue'].includes(status) && !deleted_at && remaining > 0
  // An id without an entry only shows as a shorter list, so the lengths are compared; this relies
  // on the ids being free of duplicates.
  if (entries.length < ids.length || !entries.every(isOwed))
    throw new Error('Uma conta foi quitada, cancelada ou removida. Atualize a seleção.')
  assertNotHostManaged(ids)
  assertOwnDebts(...entries.flatMap(({ credit_sale_id }) => credit_sale_id ?? []))
  // There is a first entry here, because an empty selection was refused before.
  if (entries.some(({ type }) => type !== entries[0]!.type))
    throw new Error('Separe contas a pagar de contas a receber.')
  // Without expected balances nothing is compared. Where they are given, each selected entry must
  // be among them and agree to the cent, even one that the money will not reach.
  const isAsSeen = ({ id, remaining }: LedgerEntry) =>
    !expected || (id in expected && toCents(expected[id]) === toCents(remaining))
  if (!entries.every(isAsSeen)) throw new Error('Os saldos mudaram. Atualize a seleção antes de pagar.')
  return entries
}
