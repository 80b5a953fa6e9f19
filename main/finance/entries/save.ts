/*
 * Turns a form into stored entries, or hands it on as an edit if it names an entry. The form is
 * read in full before the transaction opens, so a bad field is refused before anything is written.
 * Whom the entries belong to is settled inside it, so a supplier made on the way goes again if an
 * insert fails. The change is announced after the commit.
 */
import type { EntryForm, SavedEntry } from '../../../common/finance/entry-form'
import type { Account } from '../../../common/finance/ledger'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { changeLedgerEntries } from '../ledger/change'
import { financeChanged } from '../ledger/changed'
import { ledgerEntry } from '../ledger/detail'
import { partyOf } from './party'
import { typedEntries, typedFields } from './typed'

/** Stores what the form asks for: one entry, or its installments together with whom they belong to. */
export function saveEntry(form: EntryForm): SavedEntry {
  // No id, an empty one and 0 all mean a new entry. An id that is no number is NaN, which is not
  // 0, and so goes to the edit.
  if (Number(form.id || 0) !== 0) return editEntry(form)
  const field = typedFields(form)
  const { entries, intervalDays } = typedEntries(field)
  const series = state.db.transaction(() => {
    // Looked up once for the whole series, so all installments share one party.
    const party = partyOf(field)
    const stamp = now()
    return entries.map(entry =>
      storedEntry(insertRow(state.db, accounts, { ...entry, ...party, created_at: stamp, updated_at: stamp })),
    )
  })()
  const [first] = series
  if (series.length === 1) {
    financeChanged('finance-account-created')
    return first!
  }
  financeChanged('finance-installment-series-created')
  // The first installment's columns lie at the top, so a caller can read a series like a single
  // entry.
  return { ...first!, series, installmentsCreated: series.length, intervalDays }
}

function editEntry({ id, pin = '', ...changes }: EntryForm): SavedEntry {
  changeLedgerEntries({ action: 'edit', ids: [Number(id)], pin, changes: changes as Partial<Account> })
  return ledgerEntry(Number(id))
}

/** An entry's own row, whatever an installment behind it says. */
export const storedEntry = (id: number): Account =>
  statement<Account>(state.db, 'SELECT * FROM accounts WHERE id = ?').get(id)!
