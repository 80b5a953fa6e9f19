/*
 * Gathers what there is to show of one ledger entry: its payments, related entries, customer and
 * the totals of its party. The entry is read once through ledgerEntry, and every other part is
 * worked out from that row, so a missing entry throws before anything else is looked up.
 */
import type { EntryPayment, LedgerDetail, LedgerEntry, LedgerTotals } from '../../../common/finance/ledger'
import { toCents } from '../../../common/money'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { ledgerEntries } from './entry'
import { ledgerCondition } from './filter'
import { ledgerSums } from './sums'
import { unifiedFinance } from './unified'

/** One entry with its payments and whatever belongs to the same debt or series. */
export function ledgerDetail(id: number): LedgerDetail {
  // Both calls stay ahead of the first read, or whatever they change in the ledger would be
  // missing from the answer.
  unifiedFinance()
  creditStatusRefresh()
  const account = ledgerEntry(id)
  const payments = paymentsOf(account)
  // The recorded payments are added up in cents: 0.1 and 0.2 become 10 and 20, and 30 / 100 gives
  // 0.3 without a stray fraction.
  return {
    account,
    payments,
    related: relatedTo(account),
    customer:
      statement<NonNullable<LedgerDetail['customer']>>(
        state.db,
        'SELECT id, name, document, email, phone, address FROM customers WHERE id = ?',
      ).get(account.customer_id) ?? null,
    party: partyTotals(account),
    ledgerRecorded: payments.reduce((sum, { amount }) => sum + toCents(amount), 0) / 100,
  }
}

/** Deleted entries are found too. */
export function ledgerEntry(id: number): LedgerEntry {
  const [entry] = ledgerEntries('id = @id', { id: Number(id) })
  if (!entry) throw new Error('Conta não encontrada.')
  return entry
}

/** Of an installment the receipts of store credit count, whoever took the money. */
function paymentsOf({ id, credit_installment_id }: LedgerEntry): EntryPayment[] {
  // Table and column are fixed names, never input, and so may stand in the SQL. The choice must
  // match the id bound below: the installment's for the first pair, the entry's for the second.
  const [table, column] = credit_installment_id
    ? ['credit_payments', 'installment_id']
    : ['account_payments', 'account_id']
  return statement<EntryPayment>(
    state.db,
    `SELECT * FROM ${table} WHERE ${column} = ? ORDER BY payment_date DESC, id DESC`,
  ).all(credit_installment_id ?? id)
}

function relatedTo(account: LedgerEntry): LedgerEntry[] {
  // The first link decides, the debt before the series. An entry with neither is related to
  // itself, so the list is not empty.
  const { credit_sale_id, recurrence_group, type, id } = account
  const related = (condition: string, values: Record<string, unknown>) =>
    ledgerEntries(`${condition} ORDER BY ledger_due, id`, values)
  if (credit_sale_id) return related('credit_sale_id = @credit_sale_id', { credit_sale_id })
  // The type keeps payables and receivables apart should they share a group.
  if (recurrence_group)
    return related('recurrence_group = @recurrence_group AND type = @type', { recurrence_group, type })
  return related('id = @id', { id })
}

/** What the same customer or supplier owes or is owed in all. */
function partyTotals({ type, customer_id, supplier_id }: LedgerEntry): LedgerTotals | null {
  // The customer goes before the supplier where an entry has both. As the type is part of the
  // filter, the totals of a receivable leave out what is payable to the same party.
  const party = customer_id ? { customerId: customer_id } : supplier_id ? { supplierId: supplier_id } : null
  return party && ledgerSums(ledgerCondition({ type, ...party }, businessDate())).totals
}
