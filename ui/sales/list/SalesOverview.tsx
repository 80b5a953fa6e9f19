import { Check, ChevronDown } from 'lucide-react'
import { paidAsMade } from '../../../common/reports/holds'
import type { SalesPage } from '../../../main/sales-history/list/types'
import { Icon } from '../../shell/kit/buttons/Icon'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EvolutionChart } from '../../shell/kit/figures/EvolutionChart'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { type SalesViewScope, toScope } from './filters'
import { chartPeriod, registerOf, scopeInForce, scopeLabel } from './scope'
import type { SalesList } from './use-sales-list'

const series = [
  { key: 'sold', label: 'Vendido', color: 'var(--text)' },
  { key: 'received', label: 'Recebido', color: 'var(--money)' },
]

/** What the listed sales came to, as long as none of them stands in the column. */
export function SalesOverview({
  list,
  isAdministrator,
  isHostAdministrator,
  showsProfit,
}: {
  list: SalesList
  isAdministrator: boolean
  isHostAdministrator: boolean
  showsProfit: boolean
}) {
  const { page, filters } = list
  const scope = scopeInForce(page, filters.scope)
  return (
    <section className="aside sales-overview" aria-label="Resumo das vendas">
      <Head
        above={scope === 'history' ? 'HISTÓRICO COMPLETO' : scopeLabel(scope, page)}
        title="Vendas e documentos fiscais"
        below="Mais recentes primeiro. Pesquise qualquer dia ou período e filtre por caixa, cliente ou forma de pagamento."
      />
      {isAdministrator && <ScopeChoice list={list} isHostAdministrator={isHostAdministrator} />}
      <div className="figures" aria-busy={list.loading || undefined}>
        <Figure name="Vendas no PDV">{page?.summary.pdv ?? '—'}</Figure>
        <Figure name="Pedidos online">{page?.summary.online ?? '—'}</Figure>
        {showsProfit && (
          <Figure name="Lucro calculado" hint={paidAsMade}>
            {page ? moneyText(page.summary.profit) : list.loading ? 'Carregando…' : '—'}
          </Figure>
        )}
      </div>
      {scope !== 'history' && !!page?.cashBreakdown.length && <Registers page={page} showsProfit={showsProfit} />}
      {page && (
        <details
          onToggle={({ currentTarget }) => currentTarget.open && currentTarget.scrollIntoView({ block: 'start' })}
        >
          <summary>
            Ver gráfico · vendido e recebido no período
            <Icon of={ChevronDown} />
          </summary>
          <Head above="DESEMPENHO DO PERÍODO" title="Vendido × recebido" below={chartPeriod(scope, page)} />
          <EvolutionChart
            rows={page.series}
            series={series}
            label="Vendido e recebido"
            details={({ count, pdv, online, profit }) =>
              `${count} venda(s) • ${pdv ?? count} no PDV • ${online} online${showsProfit ? ` • Lucro: ${moneyText(profit)}` : ''}`
            }
          />
        </details>
      )}
    </section>
  )
}

const views: readonly { scope: SalesViewScope; name: string; text: string }[] = [
  { scope: 'history', name: 'Todo o histórico', text: 'Todas as vendas disponíveis neste computador' },
  { scope: 'current_cash', name: 'Caixa aberto atual', text: 'Vendas da sessão atual; use o período para refinar' },
  { scope: 'open_cash', name: 'Todos os caixas abertos', text: 'Visão consolidada exclusiva do Host' },
]

function ScopeChoice({ list, isHostAdministrator }: { list: SalesList; isHostAdministrator: boolean }) {
  const { filters, ask } = list
  return (
    <section>
      <div className="menu" role="tablist" aria-label="Visão das vendas" aria-orientation="vertical">
        {views
          .filter(view => view.scope !== 'open_cash' || isHostAdministrator)
          .map(view => (
            <button
              key={view.scope}
              type="button"
              role="tab"
              aria-selected={view.scope === filters.scope}
              onClick={() => ask(toScope(view.scope))}
            >
              <span className="two">
                {view.name}
                <small>
                  {view.scope === 'history' && isHostAdministrator
                    ? 'Todos os caixas da empresa, por período'
                    : view.text}
                </small>
              </span>
              {view.scope === filters.scope && <Icon of={Check} />}
            </button>
          ))}
      </div>
    </section>
  )
}

/** What each open register has come to. */
function Registers({ page, showsProfit }: { page: SalesPage; showsProfit: boolean }) {
  return (
    <section>
      <Head
        above="CAIXAS INCLUÍDOS NESTA VISÃO"
        title="Resultado acumulado desde cada abertura"
        below={`${page.cashBreakdown.length} caixa(s)`}
      />
      <dl className="bill">
        {page.cashBreakdown.map(cash => {
          const { name, keeper } = registerOf(cash)
          return (
            <Line key={`${cash.cash_session_id} ${name} ${keeper}`} name={name} hint={keeper}>
              <span className="two">
                <b>{moneyText(cash.sold)}</b>
                <small className="quiet">
                  {cash.sale_count} venda(s){showsProfit && ` • Lucro ${moneyText(cash.profit)}`}
                </small>
              </span>
            </Line>
          )
        })}
      </dl>
    </section>
  )
}
