/*
 * Shows a year of goals month by month, with the year's total above and the overall percentage
 * below. The outer part is a fold that mounts the inner one while it stands open, and the inner
 * one makes the request. The year comes from the month the panel is on, and choosing a month in
 * the table hands it back to the caller, which moves the panel there. New team figures cause the
 * year to be read again.
 */
import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { currency } from '../../../../common/money'
import type { MemberKind } from '../../../../common/people/team-goals'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Loading } from '../../../shell/kit/lists/Loading'
import { Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'
import { percentText } from '../percent'
import { peopleNames } from './people-names'
import type { TeamMonth } from './use-team-month'

type HistoryProps = { team: TeamMonth; kind: MemberKind; onMonth(month: string): void }

/** The year behind a fold: it is only reckoned for those who open it. */
export function GoalHistory(props: HistoryProps) {
  // Follows the state of the `details` element. Closing the fold unmounts the year, and opening it
  // mounts it afresh.
  const [open, setOpen] = useState(false)
  // The first four characters of the month: 2031-07 gives 2031. Another month of the same year
  // leaves the request's parameters as they are.
  const year = props.team.month.slice(0, 4)
  return (
    <details className="goal-history" onToggle={event => setOpen(event.currentTarget.open)}>
      <summary>
        <span className="two">
          Histórico anual e percentual geral · {year}
          <small className="quiet">
            O progresso reinicia todo mês. Selecione outro ano no campo de mês para consultar os anteriores.
          </small>
        </span>
        <Icon of={ChevronDown} />
      </summary>
      {open && <Year {...props} year={Number(year)} />}
    </details>
  )
}

function Year({ team, kind, year, onMonth }: HistoryProps & { year: number }) {
  const history = useRequest('team:history', { year, kind })
  const { data, reload } = history
  // The team for which the year was last asked. It starts as the current one, so mounting doesn't
  // reload what the request has just begun to fetch.
  const [shown, setShown] = useState(team)
  useEffect(() => {
    // Compared by identity. That is enough because `useTeamMonth` keeps the old object when a poll
    // brings equal figures, so a quiet poll doesn't fetch the year again.
    if (team === shown) return
    // Noted before reloading, or later runs of this effect would still see a difference and reload
    // again.
    setShown(team)
    reload()
  }, [team, shown, reload])

  // An error takes the whole place only while there is no data. With data at hand the table is
  // drawn and the notice stands above it.
  if (!data) return history.error ? <Notice of={history} /> : <Loading title="Carregando histórico…" />
  const { total, accumulated, months, rule } = data
  return (
    <div className="goal-year">
      <Notice of={history} />
      <Head
        title={`${total.configured ? `${percentText(total.progress)} no ano` : 'Sem metas neste ano'} · ${peopleNames[kind]}`}
        below={`${currency(total.actual)} / ${currency(total.target)} · ${total.orders} / ${total.orderTarget} pedidos com meta`}
      />
      <Table
        rows={months}
        rowKey={({ month }) => month}
        columns={[
          { key: 'month', label: 'Mês', cell: row => `${row.month}${row.future ? ' · futuro' : ''}` },
          {
            key: 'amount',
            label: 'Valor / meta',
            number: true,
            cell: row => `${moneyText(row.actual)} / ${moneyText(row.target)}`,
          },
          { key: 'orders', label: 'Pedidos / meta', number: true, cell: row => `${row.orders} / ${row.orderTarget}` },
          {
            key: 'progress',
            label: 'Conclusão',
            number: true,
            // A month without goals has nothing to be measured against, so it says so instead of
            // showing a percentage.
            cell: row => (row.configured ? percentText(row.progress) : 'Sem meta'),
          },
          { key: 'reached', label: 'Metas batidas', number: true, cell: row => `${row.reached} / ${row.people}` },
          { key: 'bonus', label: 'Bônus previsto', number: true, cell: row => moneyText(row.bonus) },
          {
            key: 'open',
            label: 'Detalhes',
            cell: row => (
              <Button look="ghost" onClick={() => onMonth(row.month)}>
                Consultar
              </Button>
            ),
          },
        ]}
      />
      {accumulated.configured && (
        <b>{percentText(accumulated.progress)} geral de todos os meses com metas registradas</b>
      )}
      <small className="quiet">{rule}</small>
    </div>
  )
}
