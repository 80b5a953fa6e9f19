import { roundCurrency } from '../../../../common/money'
import { todayLocal } from '../dates'

type FinanceEntry = { amount?: unknown; paid_amount?: unknown; status?: unknown; due_date?: unknown }

/** What remains of a bill, whether it still waits, and the word for its state. */
export function financeEntryFigures(entry: FinanceEntry, today = todayLocal()) {
  const paid = Number(entry.paid_amount) || 0
  const openAmount = Math.max(0, roundCurrency((Number(entry.amount) || 0) - paid))
  const status = String(entry.status ?? '').toLowerCase()
  const isOpen = (status === 'open' || status === 'overdue') && openAmount > 0
  return { openAmount, isOpen, label: labelFor(status, paid, String(entry.due_date ?? ''), today) }
}

function labelFor(status: string, paid: number, dueDate: string, today: string): string {
  if (status === 'cancelled') return 'Cancelada'
  if (status === 'paid') return 'Quitada'
  if (paid > 0) return 'Parcial'
  return dueDate && dueDate.slice(0, 10) < today ? 'Vencida' : 'Em aberto'
}
