import { numberOf, textOf } from '../../../common/fields'
import type { CustomerDebt, CustomerDetail } from '../../../main/customers/detail/types'
import { todayLocal } from '../../shell/words/dates'
import { paymentMethodLabel } from '../../shell/words/sale/labels'
import { dayText, dueText } from './figures'

/** One line of what stands beside the list. */
export type HistoryLine = {
  key: string
  day: string
  name: string
  note: string
  late?: boolean
  amount: number
  /** The sale that it leads to; 0 for none. */
  saleId: number
}

/** Less than half a cent is nothing. */
export const isOpen = (balance: unknown): boolean => numberOf(balance) > 0.004

/** All that a customer owes, the newest first: together it comes to the debt of the list. */
export function openDebts({ debts, receivables }: CustomerDetail): HistoryLine[] {
  const credits = debts
    .filter(({ balance }) => isOpen(balance))
    .map((debt): HistoryLine => {
      const late = isOpen(debt.overdue_balance)
      return {
        key: `credit-${debt.id}`,
        day: dayText(textOf(debt.sale_business_date || debt.sale_created_at || debt.created_at)),
        name: debt.source === 'imported' ? 'Fiado importado' : nameOfDebt(debt),
        note: debt.next_due ? dueText(textOf(debt.next_due), late) : '',
        late,
        amount: numberOf(debt.balance),
        saleId: debt.source === 'imported' ? 0 : numberOf(debt.sale_id),
      }
    })
  const mirrored = new Set(debts.flatMap(debt => debt.installments_detail.map(({ account_id }) => account_id)))
  const accounts = receivables
    .map(account => ({ ...account, left: numberOf(account.amount) - numberOf(account.paid_amount) }))
    .filter(({ id, status, left }) => ['open', 'overdue'].includes(status) && isOpen(left) && !mirrored.has(id))
    .map((account): HistoryLine => {
      const due = textOf(account.due_date)
      const late = due !== '' && due < todayLocal()
      return {
        key: `account-${account.id}`,
        day: dayText(textOf(account.created_at)),
        name: textOf(account.description) || 'Conta a receber',
        note: due && dueText(due, late),
        late,
        amount: account.left,
        saleId: 0,
      }
    })
  return [...credits, ...accounts]
}

/** What somebody who owes nothing bought lately. */
export const lastPurchases = ({ sales }: CustomerDetail): HistoryLine[] =>
  sales.slice(0, 20).map(sale => ({
    key: `sale-${sale.id}`,
    day: dayText(textOf(sale.business_date || sale.created_at)),
    name: nameOfSale(textOf(sale.number) || `#${sale.id}`),
    note: paymentMethodLabel(sale.payment_method),
    amount: numberOf(sale.total),
    saleId: numberOf(sale.id),
  }))

/** "Venda 10484"; a long number needs the whole line. */
export const nameOfSale = (number: string): string => (number.length > 12 ? number : `Venda ${number}`)

/** A booklet and an older debt without a sale go by their own numbers. */
const nameOfDebt = ({ sale_number, sale_created_at }: CustomerDebt): string =>
  sale_created_at ? nameOfSale(textOf(sale_number)) : textOf(sale_number)
