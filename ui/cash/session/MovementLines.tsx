/*
 * Draws the cash movements it is given as one line each, in the order of the array, with no
 * sorting or totals here. The small exported helpers turn a movement's payment method and its
 * three possible party names into text, and the component joins these with the date, reason, note
 * and signed amount. The optional props change the wording or hide parts.
 */
import type { CashMovement } from '../../../common/selling/cash'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatDateTimeShort } from '../../shell/words/dates'
import { labelOf } from '../../shell/words/labels'
import { cashMovementReasonLabel, cashPaymentLabels } from '../../shell/words/sale/cash-labels'

/**
 * A missing method is looked up as an empty string; when the lookup gives null or undefined the
 * caption is "Outro".
 */
export const movementMethodLabel = (method: unknown): string =>
  labelOf(cashPaymentLabels, String(method ?? '')) ?? 'Outro'

/**
 * Takes the first name that is not empty: employee, then supplier, then counterparty.
 */
export const movementParty = (movement: CashMovement): string =>
  movement.employee_name || movement.supplier_name || movement.counterparty_name

/** Money put into the drawer and taken out, newest facts first told: what, when and why, by whom, how much. */
export function MovementLines({
  movements,
  operator,
  supplyName = 'Adição / suprimento',
  author = 'lançado por',
  withoutNote = 'Sem observação',
  withParty = true,
  empty,
}: {
  movements: readonly CashMovement[]
  /** Who stands for a movement that names nobody; without one, nobody is named. */
  operator?: string
  supplyName?: string
  author?: string
  withoutNote?: string
  withParty?: boolean
  /** Said when there is nothing. */
  empty?: string
}) {
  if (!movements.length) return empty ? <p className="quiet">{empty}</p> : null
  return (
    <div className="bill cash-movements">
      {movements.map(movement => {
        // Any type but "withdrawal" is shown as money put in, with a plus sign.
        const withdrawal = movement.type === 'withdrawal'
        const about = [
          formatDateTimeShort(movement.created_at),
          cashMovementReasonLabel(movement.purpose_code),
          withParty && movementParty(movement),
        ]
        // The recorded author wins over operator, yet the name is printed only when operator was
        // passed.
        const by = movement.created_by_name || operator
        return (
          <div key={movement.id}>
            <p className="two">
              <span>
                {withdrawal ? 'Sangria' : supplyName} • {movementMethodLabel(movement.payment_method)}
              </span>
              <small>{about.filter(Boolean).join(' • ')}</small>
              <small>
                {movement.note || withoutNote}
                {operator !== undefined && ` • ${author} ${by}`}
              </small>
            </p>
            <b>
              {withdrawal ? '− ' : '+ '}
              {moneyText(movement.amount)}
            </b>
          </div>
        )
      })}
    </div>
  )
}
