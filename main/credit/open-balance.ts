import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'

/** A balance up to this is settled: sums of reais miss by less than half a cent. */
export const settledBelow = 0.004

type Owed = { amount: number; paid_amount: number }

/** What is left to pay of an installment, or of the receivable that mirrors it. */
export function openBalance({ amount, paid_amount }: Owed): number {
  const left = amount - paid_amount
  return left > settledBelow ? roundCurrency(left) : 0
}

/** Whether something of an installment is still owed. */
export const isOwed = (installment: Owed & { status: string }): boolean =>
  ['open', 'overdue'].includes(installment.status) && openBalance(installment) > 0

/** What an installment that is still owed is called, by its due date. */
export const owedStatus = (dueDate: string, today = businessDate()): 'open' | 'overdue' =>
  dueDate < today ? 'overdue' : 'open'

const open = (installment: string) => `${installment}status IN ('open', 'overdue')`
const left = (installment: string) => `${installment}amount - ${installment}paid_amount`

/** The same for the database. An index holds the installments that meet it, word by word. */
export const owed = (installment = '') => `${open(installment)} AND ${left(installment)} > ${settledBelow}`

/** What was paid and still reads as open. */
export const settledButOpen = `${open('')} AND ${left('')} <= ${settledBelow}`

/** From the debt to its installments: the other way round every one that anybody owes would be read. */
const sumOwed = (condition: string, id: number): number =>
  roundCurrency(
    statement<{ balance: number | null }>(
      state.db,
      `SELECT SUM(i.amount - i.paid_amount) AS balance
       FROM credit_sales c CROSS JOIN credit_installments i ON i.credit_sale_id = c.id AND ${owed('i.')} WHERE ${condition}`,
    ).get(id)?.balance,
  )

/** What is still owed of one sale on credit. */
export const creditSaleOpenBalance = (creditSaleId: number): number => sumOwed('c.id = ?', creditSaleId)

/** What a customer still owes on store credit. */
export const creditCustomerOpenBalance = (customerId: number): number =>
  sumOwed("c.customer_id = ? AND c.status <> 'cancelled'", customerId)
