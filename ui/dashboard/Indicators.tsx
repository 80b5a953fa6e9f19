import { RefreshCw } from 'lucide-react'
import { currency } from '../../common/money'
import type { FullDashboard } from '../../common/reports/dashboard'
import { paidAsMade, paidSales } from '../../common/reports/holds'
import { IconButton } from '../shell/kit/buttons/IconButton'
import { moneyText } from '../shell/kit/fields/money-text'
import { Head } from '../shell/kit/figures/Head'
import { Skeleton } from '../shell/kit/lists/Skeleton'
import { dueIn, reportOf, salesOf } from './links'
import type { Dashboard } from './use-dashboard'
import { Way } from './Way'
import { chosenDay, countsEveryRegister } from './words'

type Indicator = [name: string, figure: string, hint: string, to: string]

const nobodyYet = Array.from({ length: 12 }, (_, at) => at)

/** Everything that one asks of a shop during the day, a line each. A press shows where the figure comes from. */
export function Indicators({ of: { data, busy, reload } }: { of: Dashboard }) {
  return (
    <section className="aside">
      <Head above="INDICADORES CLICÁVEIS" title="O que está acontecendo no negócio">
        <IconButton icon={RefreshCw} label="Atualizar dados" busy={busy} onClick={reload} />
      </Head>
      <div className="bill">
        {data
          ? indicatorsOf(data, chosenDay(data)).map(([name, figure, hint, to]) => (
              <Way key={name} to={to} label={`${name}: ${figure}. ${hint}`}>
                <span className="two">
                  {name}
                  <small>{hint}</small>
                </span>
                <b>{figure}</b>
              </Way>
            ))
          : nobodyYet.map(at => (
              <div key={at}>
                <span className="two">
                  <span>
                    <Skeleton>Vendas do dia</Skeleton>
                  </span>
                  <small>
                    <Skeleton>0 venda(s)</Skeleton>
                  </small>
                </span>
              </div>
            ))}
      </div>
    </section>
  )
}

function indicatorsOf(of: FullDashboard, day: string): Indicator[] {
  const { ordersToday: orders, purchasePlan: plan, expiry, selectedDate } = of
  const ofAll = countsEveryRegister(of)
  return [
    [
      day ? `Vendas de ${day}` : 'Vendas do dia',
      moneyText(of.revenue),
      `${of.saleCount} venda(s) • ${paidSales}${ofAll ? ' • todos os caixas' : ''}`,
      salesOf(selectedDate),
    ],
    [
      day ? `Pedidos de ${day}` : 'Pedidos hoje',
      String(orders.total),
      `${orders.completed} concluído(s) • ${orders.inProgress} em andamento`,
      reportOf('orders', selectedDate),
    ],
    [
      'Vendas do turno',
      moneyText(of.shiftRevenue),
      `${of.shiftSaleCount} venda(s) neste caixa • ${paidAsMade}`,
      '/caixa',
    ],
    ['Caixas abertos', String(of.management.openCashCount), 'Somente gestão visualiza', '/caixa'],
    [
      day ? `Fiados de ${day}` : 'Carnês/fiados criados',
      moneyText(of.fiadoToday),
      `${of.fiadoCount} conta(s) a receber • ainda não entra no caixa`,
      '/fiados',
    ],
    [
      day ? `Fiados recebidos em ${day}` : 'Recebido de carnês hoje',
      moneyText(of.creditReceivedToday),
      `${of.creditReceivedTodayCount} baixa(s) reconhecida(s) hoje`,
      '/fiados',
    ],
    [
      'Lucro líquido',
      moneyText(of.profit),
      `${ofAll ? 'Todos os caixas, após custos e impostos' : 'Após custos, taxas e impostos'} • ${paidSales}`,
      salesOf(selectedDate),
    ],
    [
      'A receber este mês',
      moneyText(of.receivableMonth),
      'Contas e fiados com vencimento',
      dueIn('receivable', selectedDate),
    ],
    ['A pagar este mês', moneyText(of.payableMonth), 'Compromissos financeiros', dueIn('payable', selectedDate)],
    ['Estoque baixo', String(of.lowStockAlerts.length), 'Produtos para repor', '/reposicao'],
    [
      'Compra sugerida',
      String(plan.recommendedItems),
      `${currency(plan.estimatedCost)} estimado • ${plan.supplierCount} fornecedor(es)`,
      '/reposicao',
    ],
    [
      'Validades e lembretes',
      String(expiry.expired + expiry.soon + of.reminders),
      `${counted(expiry.expired, 'vencido')} • ${expiry.soon} a vencer • ${counted(of.reminders, 'lembrete')}`,
      '/lembretes',
    ],
  ]
}

const counted = (count: number, one: string): string => `${count} ${one}${count === 1 ? '' : 's'}`
