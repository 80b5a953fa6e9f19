/*
 * Changes the status of a single entry and keeps its payments in step with it. A request is
 * checked, its PIN is turned into an approver, and `setStatusAs` does the rest; callers that have
 * an approver already start there. Inside `durably`, money the entry bears is first recorded as a
 * payment, then the rest is paid or the whole is reversed, and the change is audited. The
 * announcement follows once that has gone through, and the row is read afresh for the answer.
 */
import { idOf, numberOf, textOf } from '../../../common/fields'
import type { EntryStatusRequest } from '../../../common/finance/entry-form'
import type { Account } from '../../../common/finance/ledger'
import { roundCurrency } from '../../../common/money'
import { authorizeAdminPin } from '../../access/authorize'
import { bookLooseReceipt, takeBackLooseReceipts } from '../../credit/loose-receipts'
import { durably } from '../../database/durable'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { financeChanged } from '../ledger/changed'
import { assertNotHostManaged } from '../ledger/from-host'
import { addPayment, type ChangedBy, type EntryChange, recordWhatWasPaid } from '../ledger/recorded'
import { storedEntry } from './save'
import { settableStatuses } from './typed'

/**
 * Settles an entry, opens it again or cancels it. Payments are only added, never changed or taken away: afterwards their sum
 * is what the entry says was paid.
 */
export function setEntryStatus(request: EntryStatusRequest): Account {
  // Checked here before the PIN is looked at, and again in `setStatusAs`, which can be called
  // without this step.
  assertSettable(request)
  return setStatusAs(authorizeAdminPin(request.pin), request)
}

type StatusRequest = Omit<EntryStatusRequest, 'pin'>

function assertSettable(request: StatusRequest): Account {
  const id = idOf(request.id)
  // `storedEntry` promises a row even where there is none, so the wider type brings the missing
  // case back for the test below.
  const entry: Account | undefined = storedEntry(id)
  if (!entry || entry.deleted_at) throw new Error('Conta não encontrada ou excluída.')
  // Only the entry's own row is updated in this module, so an installment behind it would still be
  // owed after the entry was settled.
  if (statement(state.db, 'SELECT 1 FROM credit_installments WHERE account_id = ?').get(id))
    throw new Error('Use o pagamento integrado ou a exclusão em lote para esta parcela de fiado/carnê.')
  assertNotHostManaged([id])
  if (!settableStatuses.includes(request.status)) throw new Error('Status inválido.')
  return entry
}

/** For whom somebody else has let in: the company's phones know their owner. */
export function setStatusAs(approver: ChangedBy, request: StatusRequest): Account {
  const entry = assertSettable(request)
  const { id } = entry
  const { status } = request
  // What is typed is cut to 80 characters; if nothing was typed, the entry's own method is used
  // below.
  const method = textOf(request.paymentMethod).slice(0, 80)

  durably(state.db, () => {
    const change = { entry, method: method || textOf(entry.payment_method), approver, stamp: now() }
    // Taken from the row as it was before the change; a negative sum counts as nothing paid.
    const paid = roundCurrency(Math.max(0, entry.paid_amount))
    // Must come before any new payment. A bill of 100 stored with 40 paid has no payment for them
    // yet: settling would add 60, and reopening would take back 100 and leave a sum of -40 instead
    // of 0.
    recordWhatWasPaid(change)
    if (status === 'paid') settle(change, paid)
    else takeBack(change, paid, status)
    audit(approver.id, 'finance.status_changed', {
      accountId: id,
      previousStatus: entry.status,
      status,
      previousPaidAmount: paid,
      requestedPaidAmount: numberOf(request.paidAmount),
    })
  })
  financeChanged('finance-account-status')
  return storedEntry(id)
}

type Change = EntryChange & { method: string }

function settle(change: Change, paid: number): void {
  const { entry, method, stamp } = change
  const today = businessDate()
  // Of 100 with 40 paid, 60 are left. If 105 were paid the rest is 0: no payment is added and the
  // entry keeps its 105.
  const rest = roundCurrency(Math.max(0, entry.amount - paid))
  if (rest)
    addPayment(change, rest, {
      payment_date: today,
      payment_method: method || 'Não informado',
      note: 'Baixa total do saldo restante',
      receipt_number: bookLooseReceipt(entry, { ...change, amount: rest, method: method || 'Não informado' }),
    })
  updateRow(state.db, accounts, entry.id, {
    status: 'paid',
    // More than it asked for may have been paid: interest, a fine.
    paid_amount: roundCurrency(paid + rest),
    paid_at: `${today}T12:00:00`,
    payment_method: method,
    updated_at: stamp,
  })
}

/**
 * Opens or cancels an entry after giving back all that was paid, by payments with a minus sign
 * dated today. The money thus leaves in the current month, and the earlier month stays as it was.
 */
function takeBack(change: Change, paid: number, status: 'open' | 'cancelled'): void {
  const { entry, method, approver, stamp } = change
  if (paid) {
    const paymentDate = businessDate()
    const reversal = {
      payment_date: paymentDate,
      payment_method: method || 'Estorno administrativo',
      note: `Estorno administrativo por ${status === 'open' ? 'reabertura' : 'cancelamento'}`,
    }
    const booked = takeBackLooseReceipts(entry.id, stamp)
    // Each receipt is reversed under its own number, so that the two can be matched.
    for (const { amount, receipt_number } of booked) addPayment(change, -amount, { ...reversal, receipt_number })
    // What no receipt covers goes back in one sum: with 100 paid and a receipt of 60, the
    // reversals are -60 and -40. If receipts cover it all, there is no such payment and its id is
    // null in the audit.
    const rest = roundCurrency(booked.reduce((left, { amount }) => left - amount, paid))
    const reversalPaymentId = rest ? addPayment(change, -rest, reversal) : null
    audit(approver.id, 'finance.payment_reversed', {
      accountId: entry.id,
      accountType: entry.type,
      reversalPaymentId,
      amount: paid,
      status,
      paymentDate,
    })
  }
  // Runs for an unpaid entry too. The payment method is left as it stood.
  updateRow(state.db, accounts, entry.id, { status, paid_amount: 0, paid_at: null, updated_at: stamp })
}
