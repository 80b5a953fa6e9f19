import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { CreditState } from '../../../../main/sales-history/details'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { formatIsoDate } from '../../../shell/words/dates'

/** What was charged, what came of it and what is missing. Money that was paid with the goods is none of it. */
export function chargeFacts({ installmentsList, total_due, status }: CreditState) {
  const total = numberOf(total_due)
  const received = roundCurrency(installmentsList.reduce((sum, row) => sum + numberOf(row.paid_amount), 0))
  return { total, received, open: status === 'cancelled' ? 0 : Math.max(0, roundCurrency(total - received)) }
}

type State = { text: 'Cancelada' | 'Paga' | 'Parcial' | 'Pendente'; type?: NoticeType }

export function installmentFacts(row: Fields, at: number) {
  const [amount, paid] = [numberOf(row.amount), numberOf(row.paid_amount)]
  return {
    name: `Parcela ${numberOf(row.installment_number) || at + 1}`,
    due: formatIsoDate(row.due_date, 'Sem vencimento'),
    amount,
    paid,
    state: stateOf(textOf(row.status), amount, paid),
  }
}

function stateOf(status: string, amount: number, paid: number): State {
  if (status === 'cancelled') return { text: 'Cancelada' }
  if (status === 'paid' || (amount > 0 && paid >= amount)) return { text: 'Paga', type: 'success' }
  return { text: paid > 0 ? 'Parcial' : 'Pendente', type: 'warning' }
}
