import { useState } from 'react'
import { Link } from 'react-router'
import { paidSales } from '../../../common/reports/holds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { dueIn, earnedBetween, salesOf } from '../links'
import type { Dashboard } from '../use-dashboard'
import { useLeads, Way } from '../Way'
import { countsEveryRegister } from '../words'
import { AttentionDetail } from './AttentionDetail'

/** What cannot wait: looked at first, and dealt with from here. */
export function DashboardAttentionPanel({ of: dashboard }: { of: Dashboard }) {
  const { data, failed, reload } = dashboard
  const leads = useLeads()
  const [detail, setDetail] = useState<'stock' | 'credit'>()
  const overdue = data?.management.analytics.credit.overdue
  const money = (amount: number | undefined) => (amount === undefined ? '—' : moneyText(amount))
  // The finance screen knows this register alone.
  const sold =
    data && countsEveryRegister(data)
      ? { to: salesOf(data.selectedDate), opens: 'Vendas de todos os caixas' }
      : { to: data ? earnedBetween(data.selectedDate, data.selectedDate) : '/financeiro', opens: 'Abrir financeiro' }
  // A week and a month are only compared: what stands here is the day's.
  const ofDay = data?.selectedPeriod === 'week' || data?.selectedPeriod === 'month'
  return (
    <section>
      <Head above="SEU DIA EM FOCO" title="O que precisa de atenção?">
        {leads('/relatorios') && (
          <Link className="btn ghost" to="/relatorios">
            Pedir um relatório
          </Link>
        )}
      </Head>
      <div className="figures">
        <Way to={sold.to}>
          {ofDay ? 'Vendido hoje' : 'Vendido no período'}
          <b>{money(data?.revenue)}</b>
          <small>
            {sold.opens} • {paidSales}
          </small>
        </Way>
        <button type="button" onClick={() => setDetail('stock')}>
          Alertas de estoque
          <b>{data?.lowStockAlerts.length ?? '—'}</b>
          <small>Conferir produtos e repor</small>
        </button>
        <button
          type="button"
          className={overdue ? 'warning' : undefined}
          onClick={() => {
            setDetail('credit')
            reload()
          }}
        >
          Fiados vencidos
          <b>{money(overdue)}</b>
          <small>{failed && !data ? 'Consulta indisponível • tentar novamente' : 'Conferir saldo e cobrar'}</small>
        </button>
        <Way to={data ? dueIn('payable', data.selectedDate) : '/financeiro'}>
          Contas a pagar no mês
          <b>{money(data?.payableMonth)}</b>
          <small>Organizar pagamentos</small>
        </Way>
      </div>
      {detail && <AttentionDetail about={detail} of={dashboard} onClose={() => setDetail(undefined)} />}
    </section>
  )
}
