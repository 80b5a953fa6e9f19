import type { LedgerColumns, LedgerEntry } from '../../../common/finance/ledger'
import { toCents } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { atHostOnly, entriesFromHost } from './from-host'

type ViewRow = Omit<LedgerEntry, 'customer_name' | 'remaining'> & LedgerColumns

/** A row of the view as everybody reads it: what the installment says stands in the entry's own columns. */
function entryOf(row: ViewRow): LedgerEntry {
  const { linked_customer_id, party_name, ledger_amount, ledger_paid, ledger_status, ledger_due } = row
  return {
    ...row,
    customer_id: linked_customer_id,
    customer_name: party_name,
    amount: ledger_amount,
    paid_amount: ledger_paid,
    status: ledger_status,
    due_date: ledger_due,
    remaining: ledger_status === 'cancelled' ? 0 : Math.max(0, toCents(ledger_amount) - toCents(ledger_paid)) / 100,
  }
}

/** Entries of the ledger; the condition, its order included, names the columns of the view. */
export function ledgerEntries(condition: string, values: Record<string, unknown>): LedgerEntry[] {
  const rows = statement<ViewRow>(state.db, `SELECT * FROM finance_debt_ledger WHERE ${condition}`).all(values)
  const received = entriesFromHost()
  const atHost = atHostOnly()
  return rows.map(row => (received.has(row.id) ? { ...entryOf(row), atHost } : entryOf(row)))
}

/** Each entry of a selection once, in the order of their ids. */
export function selectedIds(ids: readonly unknown[] | undefined): number[] {
  const selected = [...new Set((ids ?? []).map(Number))].sort((one, other) => one - other)
  if (!selected.length || selected.some(id => !Number.isSafeInteger(id) || id <= 0))
    throw new Error('Selecione ao menos uma conta válida.')
  return selected
}

/** The entries of a selection, those due first at the head. One that is gone is missing. */
export const entriesOf = (ids: readonly number[]): LedgerEntry[] =>
  ledgerEntries('id IN (SELECT value FROM json_each(@ids)) ORDER BY ledger_due, id', { ids: JSON.stringify(ids) })
