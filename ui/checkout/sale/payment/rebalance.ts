import { positive } from '../../../../common/fields'
import { roundCurrency, toCents } from '../../../../common/money'
import { isConfirmed } from '../../../pos/figures'
import { rowFor } from '../../../pos/payments/allocation'
import type { PaymentRow, PosPaymentMethod } from '../../../pos/types'

/**
 * The payment rows for another total. What was confirmed stays; the open rows shrink from the end, and the last one
 * takes whatever is left.
 */
export function rebalancePayments(
  rows: readonly PaymentRow[],
  newTotal: number,
  methods: readonly PosPaymentMethod[],
): PaymentRow[] {
  const confirmed = rows.filter(isConfirmed).reduce((sum, row) => sum + toCents(row.amount), 0)
  let rest = Math.max(0, toCents(newTotal)) - confirmed
  if (rest < 0)
    throw new Error(
      'O novo total é menor que o crédito ou pagamento já confirmado. Retire ou ajuste o crédito antes de reduzir o total.',
    )

  const all = rest > 0 && rows.every(isConfirmed) ? [...rows, emptyCashRow(methods)] : rows
  const lastOpen = all.findLastIndex(row => !isConfirmed(row))
  return all.flatMap((row, index) => {
    if (isConfirmed(row)) return [row]
    const cents = index === lastOpen ? rest : Math.min(rest, positive(toCents(row.amount)))
    rest -= cents
    if (!cents) return []
    const amount = roundCurrency(cents / 100)
    return [{ ...row, amount, receivedAmount: receivedFor(row, amount, methods) }]
  })
}

function emptyCashRow(methods: readonly PosPaymentMethod[]): PaymentRow {
  const cash = methods.find(({ kind }) => kind === 'cash')
  if (!cash) throw new Error('Selecione uma forma de pagamento para o novo restante.')
  return rowFor(cash, 0)
}

/** Money that the customer handed over stays as it was counted; an exact amount follows the new one. */
function receivedFor(row: PaymentRow, amount: number, methods: readonly PosPaymentMethod[]): number {
  const kind = methods.find(({ id }) => id === row.methodId)?.kind ?? row.methodKind
  if (kind === 'credit') return 0
  const exact = toCents(row.receivedAmount) === toCents(row.amount)
  return kind !== 'cash' || exact ? amount : positive(row.receivedAmount)
}
