import { roundCurrency } from '../../../common/money'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'
import { balanceOf } from '../dialogs/use-debt'

export const isOver = ({ status }: Pick<CreditSummaryRow, 'status'>): boolean =>
  status === 'paid' || status === 'cancelled'

export const customerOf = ({ customer_name }: { customer_name?: string | null }): string => customer_name || 'Cliente'

/** "2/6". */
export const placeOf = (row: Pick<CreditSummaryRow, 'installment_number' | 'installments'>): string =>
  `${row.installment_number}/${row.installments}`

/** What installments come to that are still to be paid. */
export const sumOf = (rows: readonly CreditSummaryRow[]): number =>
  roundCurrency(rows.reduce((sum, row) => sum + balanceOf(row), 0))

type State = { text: string; look: 'gain' | 'loss' | 'quiet' | 'waits' }

export function stateOf({ status, paid_amount }: Pick<CreditSummaryRow, 'status' | 'paid_amount'>): State {
  if (status === 'paid') return { text: 'Pago', look: 'gain' }
  if (status === 'cancelled') return { text: 'Cancelado', look: 'quiet' }
  const look = status === 'overdue' ? 'loss' : 'waits'
  if (paid_amount > 0) return { text: 'Pago parcialmente', look }
  return { text: status === 'overdue' ? 'Vencido' : 'Em aberto', look }
}

type Terms = Pick<CreditSummaryRow, 'source' | 'interest_percent' | 'booklet_enabled'>

/** What kind of debt it is, where it isn't simply a sale on credit. */
export const kindOf = ({ source, booklet_enabled }: Terms): string =>
  ({ manual_debt: 'Manual', imported: 'Importada' })[source] ?? (booklet_enabled ? 'Carnê' : '')

/** Only what this program sold bears interest. */
export const interestOf = ({ source, interest_percent }: Terms): string =>
  source === 'manual_debt' || source === 'imported' ? 'sem juros' : `juros ${numberText(interest_percent)}%`

/** The papers by which somebody looks for a debt. */
export const debtFacts = ({ sale_number, booklet_code, last_receipt_number }: CreditSummaryRow): string =>
  [sale_number, booklet_code && `Carnê ${booklet_code}`, last_receipt_number && `Último recibo: ${last_receipt_number}`]
    .filter(Boolean)
    .join(' • ')

/** How the balance of an installment came about, with what being late has cost. */
export function balanceFacts(row: CreditSummaryRow): string[] {
  const { amount, paid_amount, late_interest_amount, late_interest_rate, late_interest_mode } = row
  const facts = [`Original ${moneyText(amount)}`]
  if (paid_amount > 0) facts.push(`Recebido ${moneyText(paid_amount)}`)
  if (late_interest_amount > 0)
    facts.push(
      `+ ${moneyText(late_interest_amount)} de juros por atraso`,
      `${numberText(late_interest_rate)}% ${late_interest_mode === 'daily' ? 'ao dia' : 'ao mês'}`,
    )
  return facts
}
