/*
 * Lays out the order counts of a period as four figures, with a bar for each channel below them.
 * All numbers come ready from the analytics, whose two dates are used only to open the detailed
 * report for the same span.
 */
import { Link } from 'react-router'
import { currency } from '../../../common/money'
import type { DashboardAnalytics } from '../../../common/reports/dashboard'
import { allSales } from '../../../common/reports/holds'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { reportOf } from '../links'
import { useLeads } from '../Way'

/** What was ordered, in whatever state it is, and by which way it came. */
export function Orders({ of: { orders, dateFrom, dateTo } }: { of: DashboardAnalytics }) {
  // Asked before the report link is drawn, so the link is left out altogether when this says no to
  // the route.
  const leads = useLeads()
  // Each channel's total serves twice, as the printed figure and as the length of its bar, so the
  // two cannot disagree.
  return (
    <section>
      <Head title="Pedidos do período">
        {leads('/relatorios') && (
          <Link className="btn ghost" to={reportOf('orders', dateFrom, dateTo)}>
            Ver relatório detalhado
          </Link>
        )}
      </Head>
      <div className="figures">
        <Figure name="TOTAL DE PEDIDOS" hint={`${orders.recorded} gravado(s) no histórico`}>
          {orders.total}
        </Figure>
        <Figure name="CONCLUÍDOS" hint={`${currency(orders.revenue)} recebido • ${allSales}`}>
          {orders.completed}
        </Figure>
        <Figure
          name="EM ANDAMENTO"
          hint={`${orders.openTables} mesa(s) aberta(s) • ${orders.inProduction} em produção`}
        >
          {orders.inProgress}
        </Figure>
        <Figure name="CANCELADOS" hint="Com devolvidos • visível para conferência">
          {orders.cancelled}
        </Figure>
      </div>
      <BarChart bars={orders.channels.map(({ label, total }) => ({ label, figure: total, value: total }))} />
    </section>
  )
}
