import type { EntryType, LedgerEntry } from '../../../common/finance/ledger'
import { roundCurrency } from '../../../common/money'
import { financeEntryFigures } from '../../shell/words/management/finance-entry'

/** The day only matters for the word beside them, and thousands of entries may be ticked. */
const figuresOf = (entry: LedgerEntry) => financeEntryFigures(entry, '')

/** What is still to be paid of an entry; of a cancelled one nothing. */
export const balanceOf = (entry: LedgerEntry): number =>
  entry.status === 'cancelled' ? 0 : figuresOf(entry).openAmount

export const isOpenEntry = (entry: LedgerEntry): boolean => figuresOf(entry).isOpen

export const balanceOfAll = (entries: readonly LedgerEntry[]): number =>
  roundCurrency(entries.reduce((sum, entry) => sum + balanceOf(entry), 0))

type EntryState = { text: string; look: 'gain' | 'loss' | 'quiet' | 'waits' }

/** The word for its state, and how urgent that is on the shop's day. */
export function stateOf(entry: LedgerEntry, today: string): EntryState {
  const text = financeEntryFigures(entry, today).label
  if (entry.status === 'paid') return { text, look: 'gain' }
  if (entry.status === 'cancelled') return { text, look: 'quiet' }
  return { text, look: entry.due_date.slice(0, 10) < today ? 'loss' : 'waits' }
}

/** Its place among the others has a place of its own on the screen. */
export const entryName = ({ id, description }: Pick<LedgerEntry, 'id' | 'description'>): string =>
  description.replace(/\s*[-•]\s*parcela \d+\/\d+$/, '') || `Conta ${id}`
export const partyName = ({ customer_name, person }: Pick<LedgerEntry, 'customer_name' | 'person'>): string =>
  customer_name || person || 'Sem pessoa'
export const placeOf = ({ installment }: Pick<LedgerEntry, 'installment'>): string => installment || '1/1'

/** Under which number somebody finds it again, and where it comes from. */
export const entryFacts = (entry: LedgerEntry): string =>
  `#${entry.id} · Parcela ${placeOf(entry)} · ${entry.origin || 'Financeiro'}`

export const ledgerTitle = (type: EntryType): string => (type === 'receivable' ? 'Contas a receber' : 'Contas a pagar')
export const payVerb = (type: EntryType): string => (type === 'receivable' ? 'Receber' : 'Pagar')
