/*
 * Lists the sales of the period with their cost and profit, and beside them the sum of one sale or
 * of the whole period. Both sums go through the same Bill, so the fields of a sale and of the
 * summary are first brought to one set of names. PeriodList does the paging and the choosing and
 * calls back with the chosen sale. The corner button exports the same thing whether or not a sale
 * is chosen.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import type { FinanceIndicators, FinanceSale } from '../../../../common/finance/dashboard'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import type { NextStepProps } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatIsoDate, formatShortDate } from '../../../shell/words/dates'
import { paymentMethodLabel } from '../../../shell/words/sale/labels'
import type { Figures } from '../use-figures'
import { PeriodList } from './PeriodList'

/**
 * A sale without a customer name, or with an empty one, is shown under the general word for a
 * consumer.
 */
const customerOf = ({ customer_name }: FinanceSale) => customer_name || 'Consumidor'
/**
 * The label is looked up only when there is a method, so paymentMethodLabel never gets an empty
 * value.
 */
const paidBy = ({ payment_method }: FinanceSale) => (payment_method ? paymentMethodLabel(payment_method) : '—')
/**
 * A profit of exactly zero counts as a gain; the table and Bill share this rule.
 */
const look = (profit: number) => (profit < 0 ? 'loss' : 'gain')

const columns: Column<FinanceSale>[] = [
  {
    key: 'date',
    label: 'Data',
    like: '00/00',
    // Cuts the time to hours and minutes, so '14:35:20' becomes '14:35'. This needs a time that
    // starts with two-digit hours.
    cell: ({ sale_date, sale_time }) => (
      <span className="two">
        <span>{formatShortDate(sale_date)}</span>
        <small className="quiet">{sale_time.slice(0, 5)}</small>
      </span>
    ),
  },
  {
    key: 'sale',
    label: 'Venda',
    like: 'V202600000000000000',
    cell: sale => (
      <span className="two">
        <span>{sale.number}</span>
        <small className="quiet">{customerOf(sale)}</small>
      </span>
    ),
  },
  { key: 'payment', label: 'Pagamento', like: 'Dinheiro', cell: paidBy },
  { key: 'total', label: 'Total', number: true, cell: ({ final_total }) => moneyText(final_total) },
  { key: 'cost', label: 'Custo', number: true, cell: ({ product_cost }) => moneyText(product_cost) },
  {
    key: 'profit',
    label: 'Lucro',
    number: true,
    // The cost column holds product_cost alone, so total less cost need not equal this profit:
    // fees, taxes and additional costs have lines of their own in Bill.
    cell: ({ profit }) => <b className={look(profit)}>{moneyText(profit)}</b>,
  },
]

/** The sales behind the result, and what each of them left. */
export function SalesList({ figures, tabs, save }: { figures: Figures; tabs: ReactNode; save: NextStepProps }) {
  // Sales stay undefined until the figures arrive, which PeriodList reads as loading; an empty
  // list would show the empty state instead.
  const { sales, summary } = figures.found ?? {}
  return (
    <PeriodList
      figures={figures}
      tabs={tabs}
      question="O que foi vendido"
      className="finance-sales"
      columns={columns}
      rows={sales}
      rowKey={({ id }) => id}
      empty={
        <EmptyState
          title="Nenhuma venda encontrada"
          text="As vendas finalizadas no Frente de Caixa aparecerão aqui automaticamente."
        />
      }
      column={(sale, leave) =>
        sale ? (
          <section className="aside" aria-label="Venda escolhida">
            <Head
              above={`${formatIsoDate(sale.sale_date)}, ${sale.sale_time.slice(0, 5)}`}
              title={sale.number}
              below={`${customerOf(sale)} • ${paidBy(sale)}`}
            >
              <IconButton icon={X} label="Voltar ao resumo" onClick={leave} />
            </Head>
            <Bill of={{ ...sale, surcharge: sale.surcharge_amount, total: sale.final_total }} />
          </section>
        ) : (
          <section className="aside" aria-label="Resumo das vendas">
            <Head
              above="VENDAS VINDAS AUTOMATICAMENTE DO PDV"
              title={`${summary?.sale_count ?? '—'} venda(s) no período`}
              below="Custos, taxas, impostos e lucro calculados venda por venda."
            />
            {summary && <Bill of={wholePeriod(summary)} />}
          </section>
        )
      }
      corner={() => ({ children: 'Exportar estas vendas', ...save })}
    />
  )
}

/**
 * Renames the totals of the summary to the keys that Bill reads. The spread comes first so that
 * the names set here win, and it also carries over product_cost, additional_product_costs and
 * taxes, which are called the same on both sides.
 */
const wholePeriod = (summary: FinanceIndicators) => ({
  ...summary,
  gross: summary.gross_sales,
  surcharge: summary.surcharges,
  discount: summary.discounts,
  total: summary.total_sales,
  fees: summary.payment_fees,
  profit: summary.sale_profit,
})

/**
 * The order here is the order on screen. As const keeps the keys as literal types, from which Bill
 * derives the sums it demands: a line added here makes the compiler ask both callers for its
 * value.
 */
const lines = [
  ['gross', 'Bruto'],
  ['surcharge', 'Acréscimos'],
  ['discount', 'Desconto'],
  ['total', 'Total'],
  ['product_cost', 'Custo'],
  ['additional_product_costs', 'Custos adicionais'],
  ['fees', 'Taxas'],
  ['taxes', 'Impostos'],
] as const
/** Most shops have none of these. */
const rare: readonly string[] = ['surcharge', 'additional_product_costs']

/**
 * A line is left out only if its sum is zero and its key is in rare: a surcharge of 0 disappears,
 * a discount of 0 still shows. Profit stands outside the list because it is coloured by its sign
 * and is always shown.
 */
const Bill = ({ of: sums }: { of: Record<(typeof lines)[number][0] | 'profit', number> }) => (
  <dl className="bill">
    {lines.map(
      ([key, name]) =>
        (sums[key] !== 0 || !rare.includes(key)) && (
          <Line key={key} name={name}>
            {moneyText(sums[key])}
          </Line>
        ),
    )}
    <Line name="Lucro" strong>
      <span className={look(sums.profit)}>{moneyText(sums.profit)}</span>
    </Line>
  </dl>
)
