/*
 * Turns the installments of a customer into one line per debt, with the balances of its open parts
 * added up. What the customer's total holds beyond these rows becomes a last line of its own, so
 * the list does not fall short of it.
 */
import { positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { CreditSummary, CreditSummaryRow } from '../../../main/credit/summary/types'
import { dayText, dueText } from '../../customers/list/figures'
import { type HistoryLine, isOpen, nameOfSale } from '../../customers/list/lines'
import { balanceOf } from '../dialogs/use-debt'
import { sumOf } from '../list/installment'

/** What a customer owes, debt by debt, the newest first; together it comes to the total. */
export function debtsOf({ rows, customerSummary }: Pick<CreditSummary, 'rows' | 'customerSummary'>): HistoryLine[] {
  const owed = rows.filter(row => balanceOf(row) > 0)
  const debts = new Map<number, CreditSummaryRow[]>()
  for (const row of owed) debts.set(row.credit_sale_id, [...(debts.get(row.credit_sale_id) ?? []), row])
  // The first part speaks for the whole debt; an empty sale date gives way to the date of
  // creation.
  const dateOf = ([first]: CreditSummaryRow[]) => first!.sale_date || first!.created_at
  const lines = [...debts.values()]
    .sort((one, other) => dateOf(other).localeCompare(dateOf(one)))
    .map((parts): HistoryLine => {
      // The open part that falls due first sets the note and whether the debt is late. On equal
      // dates the earlier row stays.
      const next = parts.reduce((first, row) => (row.due_date < first.due_date ? row : first))
      return {
        key: String(next.credit_sale_id),
        day: dayText(dateOf(parts)),
        name: nameOf(next),
        note: dueText(next.due_date, next.status === 'overdue'),
        late: next.status === 'overdue',
        amount: sumOf(parts),
        saleId: isOfSale(next) ? next.sale_id : 0,
      }
    })
  // Rounded before the check, so that a floating-point leftover is not taken for a debt. Without a
  // summary the total counts as 0.
  const others = roundCurrency(positive((customerSummary?.open ?? 0) - sumOf(owed)))
  if (!isOpen(others)) return lines
  return [...lines, { key: 'others', day: '', name: 'Outras contas a receber', note: '', amount: others, saleId: 0 }]
}

/**
 * Imported and hand-entered debts get saleId 0, whatever their sale_id says.
 */
const isOfSale = ({ source }: CreditSummaryRow) => source !== 'imported' && source !== 'manual_debt'

function nameOf({ source, sale_number }: CreditSummaryRow): string {
  if (source === 'imported') return 'Dívida importada'
  return source === 'manual_debt' ? 'Lançada manualmente' : nameOfSale(sale_number)
}
