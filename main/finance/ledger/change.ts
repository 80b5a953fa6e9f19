/*
 * Applies one action (edit, cancel, reactivate or delete) to a selection of ledger entries. A pin
 * is turned into an approver first, or the caller brings one to changeEntriesAs. The request is
 * checked, then one transaction loads the entries, checks and changes each, purges them on a
 * deletion, sums up their credit sales and writes the audit; a throw anywhere in it undoes the
 * whole selection. Balances and the renewal of codes follow only once that transaction has gone
 * through.
 */
import { calendarDay, isShopDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import type { EntryChanges, LedgerChangeRequest, LedgerChangeResult } from '../../../common/finance/changes'
import type { LedgerEntry } from '../../../common/finance/ledger'
import { toCents } from '../../../common/money'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleCodeRenewal } from '../../credit/booklet/renew'
import { cancelInstallment, reopenInstallment } from '../../credit/installment'
import { chargeStandsRefusal, hasLiveCharge } from '../../credit/live-charge'
import { assertOwnDebts } from '../../credit/owner/owner'
import { recalculateCreditSaleState } from '../../credit/recalculate'
import { creditSale, type StoredInstallment } from '../../credit/status/credit-sale'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertNotForgiven } from '../../returns/of-sale'
import { purgeLedgerEntries } from '../purge/purge'
import { askedCents } from './cents'
import { financeChanged } from './changed'
import { editEntry, editedFields, settledStatus } from './edit'
import { entriesOf, selectedIds } from './entry'
import { assertNotHostManaged } from './from-host'
import type { ChangedBy } from './recorded'

/**
 * The keys are also the list of accepted actions: a new action is refused as invalid until it has
 * a right here.
 */
const rights = {
  edit: 'finance_edit',
  cancel: 'finance_cancel',
  reactivate: 'finance_cancel',
  delete: 'finance_cancel',
}

/**
 * Edits, cancels, takes back or deletes a selection of entries: all of them or none. Money that was paid stays where it is,
 * and comes back with an entry that is taken back.
 */
export function changeLedgerEntries(request: LedgerChangeRequest): LedgerChangeResult {
  const { action } = request
  // Asks for own keys alone, so that a name like toString is refused instead of fetching an
  // inherited value as a right.
  if (!Object.hasOwn(rights, action)) throw new Error('Ação inválida.')
  return changeEntriesAs(authorizeAdminPin(request.pin, rights[action]), request)
}

/** For whom somebody else has let in: the company's phones know their owner. */
export function changeEntriesAs(approver: ChangedBy, request: Omit<LedgerChangeRequest, 'pin'>): LedgerChangeResult {
  const { action } = request
  const ids = selectedIds(request.ids)
  const reason = textOf(request.reason).slice(0, 2000)
  // An edit may go without a reason; the other actions cannot.
  if (action !== 'edit' && reason.length < 3) throw new Error('Informe o motivo da alteração.')
  const changes = editedFields(request.changes)
  // Fields that may not be changed are already dropped here, so an edit that names only such
  // fields counts as empty.
  if (action === 'edit' && !Object.keys(changes).length) throw new Error('Escolha o que alterar.')
  const { due_date } = changes
  // A date left out stays as it is, but an empty one is refused. calendarDay must give back the
  // very same text, so another way of writing a day is turned down, not converted.
  if (due_date !== undefined && !(due_date && calendarDay(due_date) === due_date && isShopDay(due_date)))
    throw new Error('Vencimento inválido.')
  // Called ahead of the transaction, so that the entries are read after it.
  creditStatusRefresh()

  const debts = state.db.transaction(() => {
    const entries = entriesOf(ids)
    // The ids hold no duplicates, so fewer entries than ids means that one is gone. A deleted
    // entry may still be found by the view and is told by its deleted_at.
    if (entries.length < ids.length || entries.some(({ deleted_at }) => deleted_at))
      throw new Error('Uma conta foi excluída. Atualize a seleção.')
    assertNotHostManaged(ids)
    // Entries without a credit sale drop out, as flatMap spreads the empty array. Two installments
    // of sale 7 give 7 twice.
    const debts = entries.flatMap(({ credit_sale_id }) => credit_sale_id ?? [])
    assertOwnDebts(...debts)
    const stamp = now()
    for (const entry of entries) {
      assertStatusFits(entry, action)
      const installment = installmentOf(entry)
      // The installment is read before anything of this entry is written, so the check compares
      // the changes with what stood until now.
      if (installment && hasLiveCharge(installment)) assertChargeAgrees(entry, installment, { action, changes })
      if (action === 'edit') editEntry({ entry, approver, stamp }, installment, changes)
      else if (action !== 'delete') turn(entry, action, stamp)
    }
    // For a deletion the loop above only checks; the selection then goes in a single call.
    if (action === 'delete') purgeLedgerEntries(ids)
    // Waits for the last entry, so that a debt with several selected installments is summed up
    // with all of them changed.
    sumUpDebts(entries, stamp)
    // The entries were read before the loop, which is why they can serve as the state before the
    // change. Written inside the transaction, the audit disappears with a change that fails.
    audit(approver.id, `finance.bulk_${action}`, {
      ids,
      changes,
      reason,
      preservedPayments: true,
      before: entries.map(entry => ({
        id: entry.id,
        status: entry.status,
        amount: entry.amount,
        paidAmount: entry.paid_amount,
        paidAt: entry.paid_at,
        due: entry.due_date,
        customer: entry.customer_id,
      })),
    })
    return debts
  })()
  financeChanged()
  // It is enough that an amount was sent, even one equal to the old.
  if (changes.amount !== undefined) scheduleCodeRenewal(debts)
  return { ok: true, count: ids.length, preservedPayments: true }
}

/**
 * An edit fits any status. An open or paid entry has to be cancelled before it can be deleted.
 */
function assertStatusFits({ status }: LedgerEntry, action: LedgerChangeRequest['action']): void {
  const isCancelled = status === 'cancelled'
  if (action === 'cancel' && isCancelled) throw new Error('Retire as contas já canceladas da seleção.')
  if ((action === 'reactivate' || action === 'delete') && !isCancelled)
    throw new Error('Selecione somente contas canceladas.')
}

const installmentOf = ({ credit_installment_id }: LedgerEntry): StoredInstallment | undefined =>
  credit_installment_id
    ? statement<StoredInstallment>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(
        credit_installment_id,
      )
    : undefined

/** The bank goes on asking for what a slip says, and a Pix can be paid until it ends. A deletion asks for itself. */
function assertChargeAgrees(
  entry: LedgerEntry,
  { booklet_payment_kind }: StoredInstallment,
  { action, changes }: { action: LedgerChangeRequest['action']; changes: EntryChanges },
): void {
  // Without a boleto, a live charge stands in the way of a cancellation alone.
  if (booklet_payment_kind !== 'boleto') {
    if (action === 'cancel') throw new Error(chargeStandsRefusal)
    return
  }
  const { due_date = entry.due_date, amount = entry.amount } = changes
  // A field that was not sent falls back to the entry's own value, so an edit of the note alone
  // says nothing different and passes.
  const saysOtherwise = due_date !== entry.due_date || askedCents(amount) !== toCents(entry.amount)
  // Edits are refused only where date or amount would differ; cancelling and reactivating are
  // refused outright, and a deletion passes.
  if (action === 'edit' ? saysOtherwise : action !== 'delete')
    throw new Error(
      'Este boleto já foi emitido. Cancele ou altere no provedor e confira o retorno antes de modificar a conta.',
    )
}

/** Cancelled, an entry keeps what was paid of it; taken back, it goes on from there. */
function turn(entry: LedgerEntry, to: 'cancel' | 'reactivate', stamp: string): void {
  const { credit_sale_id, credit_installment_id } = entry
  // The debt is looked up only for taking back: a cancellation goes ahead whatever state the debt
  // is in.
  const debt = to === 'reactivate' && credit_sale_id ? creditSale(credit_sale_id) : undefined
  if (debt?.status === 'cancelled')
    throw new Error('O fiado de origem foi cancelado. Resolva o cancelamento na origem antes de reativar a parcela.')
  if (debt) assertNotForgiven(debt.sale_id)
  // Taken back with 40 of 100 paid, an entry is open; with all 100 paid it is paid at once.
  const status = to === 'cancel' ? 'cancelled' : settledStatus(entry)
  updateRow(state.db, accounts, entry.id, { status, updated_at: stamp })
  // The ledger shows what the installment says, so changing the account's row alone would not be
  // enough.
  if (!credit_installment_id) return
  if (to === 'cancel') cancelInstallment(credit_installment_id, stamp)
  else reopenInstallment(credit_installment_id, entry.paid_amount, stamp)
}

/** Each debt once. One that was deleted with its last installment has ended there, and one that was cancelled stays so. */
function sumUpDebts(entries: readonly LedgerEntry[], stamp: string): void {
  // The set may hold null, from entries without a credit sale, and the check of the id passes over
  // it.
  for (const id of new Set(entries.map(({ credit_sale_id }) => credit_sale_id))) {
    const debt = id && creditSale(id)
    if (debt && debt.status !== 'cancelled') recalculateCreditSaleState(debt.id, debt.customer_id, stamp)
  }
}
