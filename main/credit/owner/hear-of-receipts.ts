/*
 * Takes over, at the present Host, payments, returns and cancellations that another computer noted
 * for debts it no longer owns. Each piece of news is matched to a ledger entry by when that was
 * made, its installment and, if need be, the customer. It is then applied to the installment
 * behind the entry, or to the entry alone. The audit log remembers what was taken, and the notes
 * on the entry carry the same ids to a later Host. What exceeds the open balance becomes store
 * credit.
 */
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { deviceRoleState } from '../../computer/role'
import { moveStoreCredit } from '../../customers/balance/movement'
import { nameKey } from '../../customers/known'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { financeChanged } from '../../finance/ledger/changed'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { momentOf, payInstallment, resizeInstallment } from '../installment'
import { openBalance } from '../open-balance'
import { recalculateCreditSaleState } from '../recalculate'
import { addAccountNote } from '../receive/carry'
import type { Entry } from './signs'

/** What a former Host received before it knew that this computer is the Host, out of one of its sales. Each counts once. */
export function hearOfReceipts({ debtNews }: Fields, register: string): void {
  if (!debtNews) return
  const { deviceId } = deviceRoleState()
  const { host, receipts } = recordOf(debtNews)
  // The news names the Host it is meant for. Another computer that reads the same sale leaves it
  // alone.
  if (!deviceId || textOf(host) !== deviceId) return
  // Each receipt has a transaction of its own: its figures, note and audit line are stored
  // together or not at all, and one that fails does not undo those before it. The filter keeps
  // those that were taken, so the ledger is announced as changed once at the end, and not for news
  // already known.
  const heard = listOf(receipts).filter(receipt => state.db.transaction(() => take(receipt, register)).immediate())
  if (heard.length) financeChanged()
}

/**
 * Both the check for repeats and the sum in `paidBefore` search the log by this name. Under
 * another name, receipts already taken would count again.
 */
const action = 'credit.received_elsewhere'

const isHeard = (id: string): boolean =>
  statement(state.db, `SELECT 1 FROM audit_logs WHERE action = '${action}' AND details ->> '$.receipt' = ?`).get(id) !==
  undefined

/** By a Host before this one: what it notes travels. */
const isNoted = ({ note }: Entry, id: string): boolean => textOf(note).includes(`[${id}]`)

function take(receipt: Fields, register: string): boolean {
  const id = textOf(receipt.id)
  if (!id || isHeard(id)) return false
  const cancelled = listOf(receipt.cancelled)
  // A cancelled debt comes as one receipt with a list of entries. It is logged even if none of
  // them is found here, and so is not gone through again.
  if (cancelled.length) {
    for (const entry of cancelled) cancel(entryOf(entry), register)
    audit(null, action, { receipt: id, cancelled: cancelled.length, register })
    return true
  }
  const entry = entryOf(receipt)
  // Deleted here, or told by the copy that this computer began with.
  if (!entry || isNoted(entry, id)) return false
  // A return has `less`, even when that is below 0, and no payment to apply.
  if (receipt.less !== undefined) return owedOtherwise(entry, receipt, register)
  // `paidAfter` is what the entry had paid at the other computer with this receipt included. If 10
  // was already paid in the copy this Host began with, a receipt with `paidAfter` 10 is part of it
  // and is passed over, while one with 25 is new.
  if (numberOf(receipt.paidAfter) <= paidBefore(entry) + 0.004) return false

  const stamp = now()
  const amount = roundCurrency(receipt.amount)
  const line = `[${id}] ${textOf(receipt.day)} • ${textOf(receipt.method)} • recebido em ${register}`
  pay(entry, receipt, stamp)
  for (const share of listOf(receipt.moved)) moveOn(entry, share, stamp)
  addAccountNote(entry.id, line)
  // `accountId` and `amount` are read back by `paidBefore` for the next receipt of the same entry;
  // `receipt` is what `isHeard` looks for.
  audit(null, action, { receipt: id, accountId: entry.id, amount, register })
  return true
}

/** Of an entry of another computer nobody knows the number, but when it was made, for whom, and which installment it is. */
function entryOf({ madeAt, installment, customer }: Fields): Entry | undefined {
  const found = statement<Entry>(
    state.db,
    `SELECT a.*, c.name AS customer FROM accounts a LEFT JOIN customers c ON c.id = a.customer_id
     WHERE a.type = 'receivable' AND a.created_at = ? AND COALESCE(a.deleted_at, '') = '' ORDER BY a.id`,
  )
    .all(textOf(madeAt))
    .filter(one => idOf(textOf(one.installment).split('/')[0]) === idOf(installment))
  // The name decides only between several entries made at the same moment. A single match is taken
  // whatever its name, and several without the right name give none.
  const named = found.filter(one => nameKey(one.customer || one.person) === nameKey(customer))
  return found.length > 1 ? named[0] : found[0]
}

/** What was paid of it by the time when this computer became the Host. */
function paidBefore({ id, paid_amount }: Entry): number {
  const { db } = state
  const since = deviceRoleState().hostAssignedAt
  // Payments taken here since it became the Host. Without a readable moment, the bound is 0 and
  // the payments count from the beginning.
  const here = statement<number | null>(
    db,
    `SELECT SUM(amount) FROM account_payments
     WHERE account_id = ? AND julianday(created_at) >= COALESCE(julianday(?), 0)`,
  )
    .pluck()
    .get(id, since)
  // Log lines of returns have no `amount`, and SUM passes over them.
  const heard = statement<number | null>(
    db,
    `SELECT SUM(details ->> '$.amount') FROM audit_logs WHERE action = '${action}' AND details ->> '$.accountId' = ?`,
  )
    .pluck()
    .get(id)
  // With 30 paid by now, 20 of it taken here and 5 heard of, 5 was paid before.
  return roundCurrency(paid_amount - (here ?? 0) - (heard ?? 0))
}

function cancel(entry: Entry | undefined, register: string): void {
  if (!entry || entry.status === 'cancelled') return
  updateRow(state.db, accounts, entry.id, { status: 'cancelled', updated_at: now() })
  addAccountNote(entry.id, `[FIADO CANCELADO] Venda cancelada em ${register}.`)
}

/** Goods came back where they were sold, or that was a mistake and `less` is below 0. */
function owedOtherwise(entry: Entry, { id, less, isUndone, undoes }: Fields, register: string): boolean {
  // The mistake may be known by its log line or by the note an earlier Host left. Otherwise,
  // taking it back would add a debt that was never lessened here.
  const undone = textOf(undoes)
  // What was a mistake before this computer heard of it has never happened here.
  if (isUndone || (undone && !isHeard(undone) && !isNoted(entry, undone)) || entry.status === 'cancelled') return false
  const { db } = state
  const stamp = now()
  const returned = roundCurrency(less)
  // Of 40 with 10 paid, 40 comes back: 30 is taken off, the amount falls to the 10 that was paid,
  // and the other 10 becomes store credit. For a mistake `returned` is -40, which is the smaller
  // of the two, so the amount grows by 40 and no credit is given.
  const off = Math.min(openBalance(entry), returned)
  const amount = roundCurrency(entry.amount - off)
  const installment = installmentOf(entry.id)
  // A debt with an installment here is changed there and its sale recalculated; an entry that
  // stands alone gets its figures and status directly.
  if (installment) {
    resizeInstallment(installment.id, { amount }, stamp)
    recalculateCreditSaleState(installment.credit_sale_id, installment.customer_id, stamp)
  } else {
    const isSettled = amount <= entry.paid_amount
    updateRow(db, accounts, entry.id, {
      amount,
      status: isSettled ? 'paid' : 'open',
      paid_at: isSettled ? (entry.paid_at ?? stamp) : null,
      updated_at: stamp,
    })
  }
  addAccountNote(entry.id, `[${textOf(id)}] ${returned > 0 ? 'Devolução' : 'Devolução cancelada'} em ${register}`)
  giveCredit(entry, returned - off, `${currency(returned)} devolvidos depois de pagos: ${entry.description}.`, stamp)
  audit(null, action, { receipt: textOf(id), accountId: entry.id, less: returned, register })
  return true
}

/** What a customer has paid, or brought back, beyond what was owed. */
function giveCredit({ customer_id }: Entry, amount: number, note: string, stamp: string): void {
  const cents = toCents(amount)
  // Nothing happens at 0 or below, so callers need not ask first. An entry without a customer has
  // no balance to put it on.
  if (cents > 0 && customer_id) moveStoreCredit(customer_id, { cents, type: 'credit', note, by: null, stamp })
}

type OwnInstallment = { id: number; credit_sale_id: number; customer_id: number }

const installmentOf = (entryId: number): OwnInstallment | undefined =>
  statement<OwnInstallment>(
    state.db,
    `SELECT i.id, i.credit_sale_id, c.customer_id FROM credit_installments i
     JOIN credit_sales c ON c.id = i.credit_sale_id WHERE i.account_id = ?`,
  ).get(entryId)

function pay(entry: Entry, receipt: Fields, stamp: string): void {
  const { db } = state
  const received = roundCurrency(receipt.amount)
  // What was moved to another day is not owed on this entry any more. Of 40, with 10 received and
  // 30 moved on, 10 is open, and the 10 settles it.
  const amount = roundCurrency(entry.amount - numberOf(receipt.movedOn))
  const open = openBalance({ amount, paid_amount: entry.paid_amount })
  const applied = Math.min(open, received)
  const day = textOf(receipt.day)
  const installment = installmentOf(entry.id)
  if (installment) {
    // Nothing is paid in when the installment was settled here already, but the sale is still
    // recalculated.
    if (applied) payInstallment(installment.id, applied, day, stamp)
    recalculateCreditSaleState(installment.credit_sale_id, installment.customer_id, stamp)
  } else {
    // Also true when nothing was open before; the entry then keeps the moment at which it was
    // first paid.
    const isSettled = applied === open
    updateRow(db, accounts, entry.id, {
      amount,
      paid_amount: roundCurrency(entry.paid_amount + applied),
      status: isSettled ? 'paid' : 'open',
      paid_at: isSettled ? (entry.paid_at ?? momentOf(day)) : null,
      payment_method: textOf(receipt.method),
      updated_at: stamp,
    })
  }
  // The customer paid at both computers before they heard of each other.
  const twice = roundCurrency(received - applied)
  giveCredit(
    entry,
    twice,
    `${currency(twice)} pagos duas vezes: ${entry.description}, recibo ${textOf(receipt.id)}.`,
    stamp,
  )
}

/** A rest that was put on another day: on an entry that is known, or on one that was made for it. */
function moveOn(from: Entry, share: Fields, stamp: string): void {
  const { db } = state
  const known = entryOf(share)
  const amount = numberOf(share.amount)
  const due_date = textOf(share.dueDate)
  // The known entry may owe something of its own already: the rest is added to its amount, and its
  // due date becomes the new one.
  if (known) {
    updateRow(db, accounts, known.id, { amount: roundCurrency(known.amount + amount), due_date, updated_at: stamp })
    return
  }
  // The new entry keeps the moment at which it was made at the other computer, since `entryOf`
  // looks for just that when more news of it comes. Customer and person are taken from the entry
  // here, as the numbers of the other computer mean nothing in this database.
  const { description, category, document_number, label, note } = recordOf(share.entry)
  insertRow(db, accounts, {
    type: 'receivable',
    description: textOf(description),
    person: from.person,
    amount,
    due_date,
    category: textOf(category),
    note: textOf(note),
    customer_id: from.customer_id,
    document_number: textOf(document_number),
    installment: textOf(label),
    payment_method: 'Fiado',
    created_at: textOf(share.madeAt),
    updated_at: stamp,
  })
}
