import { ChartNoAxesColumn, Clock, type LucideIcon, NotebookTabs, Package } from 'lucide-react'
import { Link } from 'react-router'
import type { Insight, PerformanceInsights } from '../../common/reports/dashboard'
import { Icon } from '../shell/kit/buttons/Icon'
import { Head } from '../shell/kit/figures/Head'
import { useLeads } from './Way'

const icons: Partial<Record<Insight['type'], LucideIcon>> = { credit: NotebookTabs, stock: Package, peak: Clock }

/** What the last weeks tell whoever plans the next ones. */
export function Insights({ of }: { of: PerformanceInsights | null }) {
  const leads = useLeads()
  if (!of) return null
  return (
    <section>
      <Head
        above="PERFORMANCE IA • ANÁLISE LOCAL"
        title="O que merece sua atenção"
        below="Insights calculados pelas vendas, estoque, horários e fiados deste computador."
      >
        {leads('/relatorios') && (
          <Link className="btn ghost" to="/relatorios">
            Ver relatórios
          </Link>
        )}
      </Head>
      {of.insights.length ? (
        <ul className="bill insights">
          {of.insights.map(({ type, title, text }) => (
            <li key={type}>
              <Icon of={icons[type] ?? ChartNoAxesColumn} />
              <p className="two">
                <b>{title}</b>
                <small>{text}</small>
              </p>
            </li>
          ))}
        </ul>
      ) : (
        <p className="quiet">
          <b>Continue vendendo para gerar insights</b>
          <br />O sistema destaca produtos campeões, horários de pico, estoque e cobranças.
        </p>
      )}
    </section>
  )
}
