import { currency } from '../../../../common/money'
import { isConfirmed } from '../../../pos/figures'
import type { PaymentRow } from '../../../pos/types'
import { updatePaymentRow } from '../../sale/payment/rows'

/** Whoever has chosen from the open list concludes with their next Enter: in the list, it would only open it again. */
function leadToCorner(list: HTMLSelectElement): void {
  if (!(document.activeElement instanceof HTMLOptionElement)) return
  const corner = list.closest('.modal')?.querySelector<HTMLElement>('footer .primary')
  // As soon as the browser has given the focus back.
  list.addEventListener('focusin', () => corner?.focus(), { once: true })
}

/** In how many parts the card is charged: each number may cost the shop another fee. */
export function Installments({ row, index }: { row: PaymentRow; index: number }) {
  return (
    <label className="field">
      <span className="caption">PARCELAS</span>
      <select
        className="input"
        aria-label="Parcelas"
        value={row.installments}
        disabled={isConfirmed(row)}
        onChange={({ target }) => {
          updatePaymentRow(index, { installments: Number(target.value) })
          leadToCorner(target)
        }}
      >
        {Array.from({ length: 12 }, (_, at) => at + 1).map(count => (
          <option key={count} value={count}>
            {count}x de {currency(row.amount / count)}
          </option>
        ))}
      </select>
    </label>
  )
}
