/*
 * Draws one person's card in the ranking: place, progress, sales, the meter, what is left to do
 * and the expected bonus. It holds no state and derives its texts from the row it is given. The
 * edit button appears when the caller passes a handler, which gets the whole row back.
 */
import { currency } from '../../../../common/money'
import type { TeamRow } from '../../../../common/people/team-goals'
import { Button } from '../../../shell/kit/buttons/Button'
import { percentText } from '../percent'
import { GoalMeter } from './GoalMeter'

export function MemberGoal({ place, row, onEdit }: { place: number; row: TeamRow; onEdit?(row: TeamRow): void }) {
  const { kind, goal } = row
  const about = [
    kind === 'user' ? 'Operador' : 'Vendedor',
    row.linkedVendorName && `vendedor ${row.linkedVendorName}`,
    row.active !== 1 && 'inativo',
  ]
  // A criterion whose goal is 0 is never missing. With a goal of 1000, 200 remaining and no order
  // goal, the amount alone is named.
  const missing = [
    goal.amount > 0 && row.remainingAmount > 0 && currency(row.remainingAmount),
    goal.orders > 0 && row.remainingOrders > 0 && `${row.remainingOrders} pedidos`,
  ].filter(Boolean)
  // Holds when there is neither a reached goal nor anything missing. Being reached is tested first
  // and so wins over any remainder.
  let outlook = 'O administrador pode definir a meta do mês.'
  if (row.reached) outlook = 'Meta atingida!'
  else if (missing.length) outlook = `Faltam ${missing.join(' e ')}`

  // `undefined` leaves the attribute out, whereas React would write `false` as text and a style
  // that asks for its presence would still match.
  return (
    <li data-reached={row.reached || undefined}>
      <header>
        <b>{place}º</b>
        <p className="two">
          <strong>{row.name}</strong>
          <small className="quiet">{about.filter(Boolean).join(' · ')}</small>
        </p>
        <b>
          {row.reached && '✓ '}
          {percentText(row.progress)}
        </b>
      </header>
      <dl>
        <dt>Vendido</dt>
        <dd>{currency(row.amount)}</dd>
        <dt>Pedidos</dt>
        <dd>{row.orders}</dd>
      </dl>
      <GoalMeter row={row} />
      <footer>
        <p className="two">
          <small>{outlook}</small>
          {goal.bonusEnabled && (
            <small className="quiet">
              Bônus previsto: {currency(row.bonusDue)} ·{' '}
              {goal.bonusType === 'percent' ? percentText(goal.bonus) : currency(goal.bonus)} ao atingir
            </small>
          )}
        </p>
        {onEdit && (
          <Button look="ghost" onClick={() => onEdit(row)}>
            Definir meta{kind === 'user' && ' / vincular vendedor'}
          </Button>
        )}
      </footer>
    </li>
  )
}
