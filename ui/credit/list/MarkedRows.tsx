import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { balanceOf } from '../dialogs/use-debt'
import { customerOf, placeOf } from './installment'

/** The first of those that are ticked, as one checks whether they are the right ones. */
export const MarkedRows = ({ of: rows, most }: { of: readonly CreditSummaryRow[]; most: number }) => (
  <ul className="bill">
    {rows.slice(0, most).map(row => (
      <li key={row.installment_id}>
        <span className="two">
          {customerOf(row)}
          <small className="quiet">
            {row.sale_number} • {placeOf(row)}
          </small>
        </span>
        {moneyText(balanceOf(row))}
      </li>
    ))}
    {rows.length > most && <li className="quiet">+ {rows.length - most} parcela(s)</li>}
  </ul>
)
