import { shiftDate } from '../../../common/dates'
import { currency } from '../../../common/money'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import type { PayloadOf, ResultOf } from '../../../main/program/channels'
import { balanceOf } from '../dialogs/use-debt'
import { customerOf, placeOf } from '../list/installment'

/** Amounts as typed, by installment. What nobody touched is the whole balance, also when that changes. */
export type Amounts = Readonly<Record<number, number | null>>

export const amountFor = (row: CreditSummaryRow, typed: Amounts): number | null =>
  row.installment_id in typed ? typed[row.installment_id]! : balanceOf(row)

/** Why an amount cannot be received for an installment. */
export function refusalOf(row: CreditSummaryRow, amount: number | null): string {
  if (!amount || amount < 0) return `Informe o valor que será recebido de ${customerOf(row)}.`
  const balance = balanceOf(row)
  return amount > balance ? `O recebimento de ${customerOf(row)} não pode ultrapassar ${currency(balance)}.` : ''
}

type Payments = NonNullable<PayloadOf<'credit:bulk-receive'>['payments']>

/** Each installment with its money. What is left of one moves to a single new date, without interest. */
export function paymentsOf(
  rows: readonly CreditSummaryRow[],
  typed: Amounts,
  today: string,
  dueDays: number | undefined,
): Payments {
  /** Debts of which a rest moves on, to installments that may be paid here, too: they then owe more than was shown. */
  const growing = new Set<number>()
  return rows.map(row => {
    const balance = balanceOf(row)
    const amount = amountFor(row, typed)
    const payment = {
      installmentId: row.installment_id,
      amount,
      ...(!growing.has(row.credit_sale_id) && { expectedBalance: balance }),
      rescheduleInstallments: 1,
      firstDueDate: shiftDate(today, Math.max(1, dueDays || 30)),
      interestPercent: 0,
      interestMode: 'total' as const,
    }
    if (amount !== balance) growing.add(row.credit_sale_id)
    return payment
  })
}

type Answer = Pick<ResultOf<'credit:bulk-receive'>, 'count' | 'errors'> & {
  receipts: readonly { installmentId: number; printError: string }[]
}

/** What was received, and what was not, with whose it was. */
export function receivedMessage({ count, errors, receipts }: Answer, rows: readonly CreditSummaryRow[]): string {
  const whose = (id: number) => {
    const row = rows.find(({ installment_id }) => installment_id === id)
    return row ? `${customerOf(row)}, parcela ${placeOf(row)}` : `Parcela ${id}`
  }
  const unprinted = receipts.find(({ printError }) => printError)
  return [
    `${count} recebimento(s) registrado(s) na data informada.`,
    ...errors.map(({ installmentId, error }) => `${whose(installmentId)}: ${error}`),
    unprinted && `A impressão falhou: ${unprinted.printError}`,
  ]
    .filter(Boolean)
    .join(' ')
}
