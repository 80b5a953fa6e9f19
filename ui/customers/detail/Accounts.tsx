import { textOf } from '../../../common/fields'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatDate } from '../../shell/words/dates'
import { statusLabel } from '../../shell/words/sale/labels'
import { Fold } from './Fold'

/** The customer's accounts as the finances keep them, one for each installment. */
export const Accounts = ({ accounts }: { accounts: CustomerDetail['receivables'] }) => (
  <Fold title="Resumo das contas vinculadas" note={`${accounts.length} conta(s)`}>
    <ul className="entries">
      {accounts.map(({ id, description, due_date, amount, status }) => (
        <li key={id}>
          <span className="two">
            {textOf(description)}
            <small className="quiet">
              Vence {formatDate(due_date)} • {statusLabel(status)}
            </small>
          </span>
          <b>{moneyText(amount)}</b>
        </li>
      ))}
    </ul>
  </Fold>
)
