import { positive } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { isConfirmed } from '../figures'
import type { PaymentRow, PosPaymentMethod } from '../types'

/* How the amount due lies over the payment rows. Nothing here reads the till: rows go in, rows come out. */

export const MAX_PAYMENT_ROWS = 20

type Rows = readonly PaymentRow[]

const total = (rows: Rows) => roundCurrency(rows.reduce((sum, { amount }) => sum + positive(amount), 0))
const rest = (due: number, taken: number) => roundCurrency(positive(due - taken))

/** A row as its method wants it: store credit is owed, everything else is money that comes now. */
export function rowFor(method: PosPaymentMethod, amount: number): PaymentRow {
  const owed = method.kind === 'credit'
  return {
    methodId: method.id,
    methodCode: method.code,
    methodKind: method.kind,
    provider: method.provider || 'manual',
    amount,
    receivedAmount: owed ? 0 : amount,
    installments: 1,
    externalPaymentId: null,
    status: owed ? 'pending' : 'approved',
  }
}

/**
 * The row with another amount. Cash that was counted stays as the customer handed it over; an exact amount follows the
 * new one, or the till would give change for money that it never got.
 */
export function withAmount(row: PaymentRow, amount: number): PaymentRow {
  const counted = row.methodKind === 'cash' && toCents(row.receivedAmount) > toCents(row.amount)
  const received = counted ? Math.max(amount, row.receivedAmount) : row.methodKind === 'credit' ? 0 : amount
  return { ...row, amount, receivedAmount: received }
}

/** The same part of the payment in another way. */
export function withMethod(row: PaymentRow, method: PosPaymentMethod, amount = row.amount): PaymentRow {
  const next = rowFor(method, amount)
  const counted = method.kind === 'cash' && row.methodKind === 'cash'
  return {
    ...next,
    receivedAmount: counted ? withAmount(row, amount).receivedAmount : next.receivedAmount,
    installments: method.kind === 'credit_card' ? row.installments : 1,
  }
}

/** Whatever the other rows leave is the last one's. */
function lastTakesTheRest(rows: Rows, due: number): Rows {
  const last = rows.at(-1)
  if (!last || isConfirmed(last)) return rows
  return [...rows.slice(0, -1), withAmount(last, rest(due, total(rows.slice(0, -1))))]
}

/** Writes fields of one row. With several rows a new amount leaves the last one at least a cent, and the sum as it is. */
export function changeRow(rows: Rows, index: number, change: Partial<PaymentRow>, due: number): Rows {
  const row = rows[index]
  if (!row || (isConfirmed(row) && ('amount' in change || 'methodId' in change))) return rows
  const fields = Object.keys(change) as (keyof PaymentRow)[]
  if (fields.every(field => row[field] === change[field])) return rows
  if (change.amount === undefined || rows.length === 1) return rows.with(index, { ...row, ...change })

  const last = rows.length - 1
  const others = total(rows.filter((_, at) => at !== index && at !== last))
  const kept = index === last ? 0 : isConfirmed(rows[last]!) ? rows[last]!.amount : 0.01
  const amount = roundCurrency(Math.min(positive(due - others - kept), positive(change.amount)))
  const changed = rows.with(index, { ...withAmount({ ...row, ...change, amount: row.amount }, amount) })
  return index === last ? changed : lastTakesTheRest(changed, due)
}

/** Two halves. The second way of paying is PIX where there is one. */
export function splitInTwo(first: PaymentRow | undefined, methods: readonly PosPaymentMethod[], due: number): Rows {
  const one = methods.find(({ id }) => id === first?.methodId) ?? methods[0]!
  const others = methods.filter(({ id }) => id !== one.id)
  const other = others.find(({ kind }) => kind === 'pix') ?? others[0] ?? one
  const half = Math.max(0.01, roundCurrency(due / 2))
  return [rowFor(one, half), rowFor(other, rest(due, half))]
}

/** One more way of paying: it takes what is not covered yet, else half of the last open row. Null when that is nothing. */
export function addRow(rows: Rows, method: PosPaymentMethod, due: number): Rows | null {
  const uncovered = rest(due, total(rows))
  const from = rows.findLastIndex(row => !isConfirmed(row))
  const given = rows[from]
  const amount = toCents(uncovered) > 0 ? uncovered : roundCurrency(positive(given?.amount) / 2)
  if (toCents(amount) <= 0) return null
  if (toCents(uncovered) > 0 || !given) return [...rows, rowFor(method, amount)]
  const left = rest(given.amount, amount)
  return toCents(left) > 0 ? [...rows.with(from, withAmount(given, left)), rowFor(method, amount)] : null
}

export function removeRow(rows: Rows, index: number, due: number): Rows {
  const row = rows[index]
  if (rows.length <= 2 || !row || isConfirmed(row)) return rows
  return lastTakesTheRest(rows.toSpliced(index, 1), due)
}
