/*
 * Shows a small block with the goals of the operator and of the vendor in question for the current
 * month, and renders nothing while loading or when neither has a goal.
 */
import type { TeamRow } from '../../../../common/people/team-goals'
import { currentMonth } from '../../../shell/words/dates'
import { percentText } from '../percent'
import { GoalMeter } from './GoalMeter'
import { useTeamMonth } from './use-team-month'

/** Beside the work of selling: what the person at the till, and the sale's vendor, still have before them. */
export function OwnGoals({ operatorKey, vendorId }: { operatorKey?: string; vendorId?: number | null }) {
  const { team } = useTeamMonth(currentMonth(), operatorKey)
  // The sale's own vendor goes first. With none chosen, or an id of 0, the vendor linked to the
  // operator takes its place.
  const vendor = vendorId || team?.linkedVendorId
  const isOwn = (row: TeamRow) => row.key === team?.ownKey || (row.kind === 'vendor' && row.id === vendor)
  // A row with both goals at 0 would be an empty meter, so it is dropped.
  const rows = team?.rows.filter(row => isOwn(row) && (row.goal.amount > 0 || row.goal.orders > 0))
  if (!rows?.length) return null
  return (
    <aside className="own-goals" aria-label="Suas metas do mês">
      {rows.map(row => (
        <div key={row.key}>
          <p>
            <span>
              {row.kind === 'vendor' ? 'Vendedor' : 'Minha meta'} · {row.name}
            </span>
            <b>
              {row.reached && 'Meta batida! '}
              {percentText(row.progress)}
            </b>
          </p>
          <GoalMeter row={row} />
        </div>
      ))}
    </aside>
  )
}
