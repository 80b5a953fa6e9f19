/*
 * Puts together open balances, the money received and paid in the current month, and the first
 * twelve open accounts by due date. The month's movements are read once and then split by type.
 * They come without store credit, whose receipts already count as sales.
 */
import type { FinanceSummary } from '../../../common/finance/dashboard'
import type { Account } from '../../../common/finance/ledger'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { isOpen, openBalances } from './balances'
import { billMovements, sumOf } from './movements'
import { financePeriod } from './period'

/** What is owed to whom, and what this month has moved so far. */
export function financeSummary(): FinanceSummary {
  const { dateFrom, dateTo } = financePeriod({ period: 'month' })
  const movements = billMovements(dateFrom, dateTo)
  return {
    ...openBalances(),
    received_month: sumOf(movements.filter(({ type }) => type === 'receivable')),
    paid_month: sumOf(movements.filter(({ type }) => type === 'payable')),
    upcoming: statement<Account>(
      state.db,
      `SELECT * FROM accounts WHERE ${isOpen} ORDER BY due_date, id LIMIT 12`,
    ).all(),
  }
}
