import { currency } from '../../../../common/money'
import { isConfirmed } from '../../../pos/figures'
import type { PaymentRow } from '../../../pos/types'

/** In how many parts the card is charged. */
export function Installments({ row, onChange }: { row: PaymentRow; onChange(count: number): void }) {
  return (
    <select
      className="input"
      aria-label="Parcelas"
      value={row.installments}
      disabled={isConfirmed(row)}
      onChange={event => onChange(Number(event.target.value))}
    >
      {Array.from({ length: 12 }, (_, at) => at + 1).map(count => (
        <option key={count} value={count}>
          {count}x de {currency(row.amount / count)}
        </option>
      ))}
    </select>
  )
}
