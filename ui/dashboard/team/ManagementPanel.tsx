/*
 * Sets out the management view: open registers first, then revenue by shift and by employee. Both
 * breakdowns are reshaped into rows for the same Ranking component, and onChanged is handed
 * straight on to the registers.
 */
import { Link } from 'react-router'
import type { FullDashboard } from '../../../common/reports/dashboard'
import { allSales } from '../../../common/reports/holds'
import { Head } from '../../shell/kit/figures/Head'
import { Ranking } from '../period/Ranking'
import { useLeads } from '../Way'
import { chosenDay } from '../words'
import { OpenRegisters } from './OpenRegisters'

/**
 * Applies to employees alone; the shifts are listed in full.
 */
const mostPeople = 6

/** Who is at work, and what they and their shifts have brought. */
export function ManagementPanel({ of: data, onChanged }: { of: FullDashboard; onChanged(): void }) {
  const leads = useLeads()
  const { management } = data
  // Without a chosen day the headings say today, so both rankings are labelled with the same day.
  const day = chosenDay(data) || 'HOJE'
  // Neither ranking passes a rank, so names appear without a number and rows keep the order they
  // came in. With no rows, the shifts show Ranking's default text and the employees the children
  // given here.
  return (
    <>
      <Head
        above="VISÃO EXCLUSIVA DA GESTÃO"
        title="Turnos, funcionários e caixas em tempo real"
        below="Proprietário, administrador e gerente acompanham a operação sem expor estes dados ao operador."
      >
        {leads('/relatorios') && (
          <Link className="btn ghost" to="/relatorios">
            Abrir relatórios
          </Link>
        )}
      </Head>
      <OpenRegisters of={management} onChanged={onChanged} />
      <Ranking
        above={`RESULTADO POR TURNO • ${day}`}
        title="Manhã, tarde, noite e madrugada"
        below={`Vendas ${allSales}`}
        rows={management.shiftBreakdown.map(row => ({
          name: row.work_shift_label,
          detail: `${row.schedule} • ${row.sale_count} venda(s)`,
          revenue: row.revenue,
        }))}
      />
      <Ranking
        above={`RESULTADO POR FUNCIONÁRIO • ${day}`}
        title="Desempenho individual"
        below={`Vendas ${allSales}`}
        rows={management.operatorBreakdown.slice(0, mostPeople).map(row => ({
          name: row.operator_name || 'Operador',
          detail: `${row.work_shift_label || 'Turno'} • ${row.sale_count} venda(s)`,
          revenue: row.revenue,
        }))}
      >
        <b>Sem vendas no período</b>
        <br />O ranking será atualizado automaticamente.
      </Ranking>
    </>
  )
}
