/*
 * Names the employee with the highest sales of the month, or all who tie for first place, and
 * falls back to an encouraging text when nobody has sold.
 */
import { currency } from '../../../../common/money'
import { ranked } from '../../../../common/people/team-goals'
import { Head } from '../../../shell/kit/figures/Head'
import { currentMonth } from '../../../shell/words/dates'
import type { TeamMonth } from './use-team-month'

/** The employee of the month, or those who share the place. */
export function MonthLeader({ team }: { team: TeamMonth }) {
  // People without orders are removed before ranking, so nobody leads a month without sales.
  // Vendors are left out as well.
  const sellers = ranked(
    team.rows.filter(({ kind, orders }) => kind === 'user' && orders > 0),
    'amount',
  )
  // Several rows can share place 1. Their names are joined, and the first one's figures stand for
  // all of them.
  const leaders = sellers.filter(({ place }) => place === 1).map(({ row }) => row)
  const [first] = leaders
  return (
    <div className="goal-leader">
      <Head
        above={team.month === currentMonth() ? 'DESTAQUE DO MÊS ATÉ AGORA' : 'FUNCIONÁRIO DO MÊS'}
        title={leaders.map(({ name }) => name).join(' e ') || 'O próximo destaque pode ser você'}
        below="Critério: maior valor vendido pelo operador; desempate por pedidos. Não soma o ranking de vendedores."
      >
        <span>
          {first
            ? `${currency(first.amount)} em ${first.orders} pedidos${leaders.length > 1 ? ' · empate' : ''}`
            : 'Ainda não há vendas de funcionários neste mês.'}
        </span>
      </Head>
    </div>
  )
}
