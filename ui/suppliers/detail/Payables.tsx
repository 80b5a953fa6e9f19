/*
 * Shows payables as lines with due date, status and amount, or one quiet sentence when the list is
 * empty. It holds no state, so the lines follow whatever list the caller passes in.
 */
import { textOf } from '../../../common/fields'
import type { Account } from '../../../common/finance/ledger'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { formatDate, todayLocal } from '../../shell/words/dates'
import { statusLabel } from '../../shell/words/sale/labels'

/** What is owed for a delivery, and what was paid. */
export function Payables({
  of: payables,
  nothing = 'Nenhuma conta a pagar vinculada.',
}: {
  of: readonly Pick<Account, 'id' | 'description' | 'due_date' | 'amount' | 'status'>[]
  nothing?: string
}) {
  if (!payables.length) return <p className="quiet">{nothing}</p>
  // Due dates are compared with today as texts, so both must be written year first: '2024-05-09' <
  // '2024-05-10' holds. A payable due today is not marked yet, and one that is no longer open
  // never is.
  const today = todayLocal()
  return (
    <dl className="bill">
      {payables.map(({ id, description, due_date, amount, status }) => (
        <Line
          key={id}
          name={description}
          hint={
            <span className={status === 'open' && textOf(due_date) < today ? 'loss' : undefined}>
              Vence {formatDate(due_date)} • {statusLabel(status)}
            </span>
          }
          strong
        >
          {moneyText(amount)}
        </Line>
      ))}
    </dl>
  )
}
