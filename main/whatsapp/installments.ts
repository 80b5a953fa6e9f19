import { toCents } from '../../common/money'
import { creditBookletInstallments } from '../credit/booklet/booklet'
import { openBalance } from '../credit/open-balance'

const labels: Record<string, string> = { paid: 'Paga', overdue: 'Vencida' }

/** What is still to be paid of a sale on credit, and when. */
export function companyWhatsappInstallments(creditSaleId: number) {
  const installments = creditBookletInstallments(creditSaleId)
  return installments.map(one => ({
    number: one.installment_number,
    due_date: one.due_date,
    amount_cents: toCents(openBalance(one)),
    status: one.status,
    count: installments.length,
    status_label: labels[one.status] ?? 'Em aberto',
  }))
}
