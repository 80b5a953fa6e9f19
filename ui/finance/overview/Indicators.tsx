/*
 * Lists the main figures of the finance dashboard as a menu in which each entry opens the part
 * that explains it, with quick actions below. indicatorsOf turns the dashboard into rows of name,
 * amount, hint and target; the component draws them and sends a press to onOpen or, for the best
 * month, to onBestMonth. The figures need a loaded dashboard, the quick actions do not.
 */
import { CircleAlert, HandCoins, NotebookTabs } from 'lucide-react'
import type { FinanceDashboard } from '../../../common/finance/dashboard'
import { currency } from '../../../common/money'
import { paidSales } from '../../../common/reports/holds'
import { Keys } from '../../shell/kit/buttons/Keys'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import type { FinanceTab } from './FinanceTabs'
import { receivedIn } from './received'

/**
 * An undefined amount is drawn as a dash and cannot be pressed, while 0 is a figure like others
 * and can. The name is also the React key, so no two rows may share one, even where they show the
 * same sum. 'month' is not a tab but stands for onBestMonth.
 */
type Indicator = [name: string, amount: number | undefined, hint: string, behind: FinanceTab | 'month']

/**
 * Adds up only fees and taxes: with 30 and 12 the row shows 42, and its hint names both. The other
 * amounts are taken over or come from receivedIn.
 */
function indicatorsOf(found: FinanceDashboard): Indicator[] {
  const { summary: of, bestMonths } = found
  // The first month counts as the best, so the order of the list matters. Without any month it is
  // undefined, which gives the row its dash and its other hint.
  const [best] = bestMonths
  return [
    [
      'Faturamento bruto',
      of.gross_sales,
      `${of.sale_count} venda(s) • ticket ${currency(of.average_ticket)} • ${paidSales}`,
      'sales',
    ],
    ['Recebido no período', receivedIn(found), 'Entradas confirmadas; fiado só aparece quando for pago', 'sales'],
    ['Fiado / a receber pendente', of.receivable_open, 'Dívidas abertas, sem contar como recebimento', 'receivable'],
    ['Custo dos produtos', of.product_cost, 'Baixado automaticamente pelas vendas', 'sales'],
    [
      'Taxas + impostos',
      of.payment_fees + of.taxes,
      `Taxas ${currency(of.payment_fees)} • impostos ${currency(of.taxes)}`,
      'sales',
    ],
    ['Despesas operacionais', of.operating_expenses, 'Contas pagas, sem duplicar custo de estoque', 'expenses'],
    [
      'Sangrias registradas',
      of.cash_withdrawals,
      `${of.cash_withdrawal_count} saída(s) • suprimentos ${currency(of.cash_supplies)}`,
      'cash_movements',
    ],
    ['A pagar em aberto', of.payable_open, `${currency(of.overdue_payable)} vencido`, 'payable'],
    ['A receber em aberto', of.receivable_open, `${currency(of.overdue_receivable)} vencido`, 'receivable'],
    [
      'Melhor mês',
      best?.gross,
      best ? `${best.period_key} • ${best.sale_count} vendas • ${paidSales}` : 'Ainda sem histórico',
      'month',
    ],
  ]
}

export type IndicatorsProps = {
  /**
   * Undefined while there is no dashboard; the menu is then empty but keeps its heading.
   */
  of: FinanceDashboard | undefined
  onOpen(tab: FinanceTab): void
  /** Asks for the best of all months. */
  onBestMonth(): void
  onReceivable(): void
  onOverdue(): void
  /** Missing for who may not see them. */
  onDebts: (() => void) | undefined
}

/** What the result is made of. Each figure leads to what is behind it. */
export function Indicators({ of: found, onOpen, onBestMonth, ...quick }: IndicatorsProps) {
  // Holds the callbacks left over once the named props are taken out, found again by the id of the
  // pressed key. The ids below must therefore be spelled exactly like the props: as the record
  // takes any string, the compiler would not notice a renamed one, and the press would do nothing.
  // onDebts may be undefined, and its key is then not offered.
  const press: Record<string, (() => void) | undefined> = quick
  return (
    <section className="aside finance-indicators" aria-label="Indicadores">
      <Head above="RESOLVA EM POUCOS CLIQUES" title="Receber, pagar ou conferir?" />
      <div className="menu">
        {found &&
          indicatorsOf(found).map(([name, amount, hint, behind]) => (
            <MenuEntry
              key={name}
              title={hint}
              small={hint}
              amount={amount === undefined ? '—' : moneyText(amount)}
              disabled={amount === undefined}
              onClick={() => (behind === 'month' ? onBestMonth() : onOpen(behind))}
            >
              {name}
            </MenuEntry>
          ))}
      </div>
      <Keys
        label="Ações rápidas financeiras"
        keys={[
          { id: 'onReceivable', label: 'Nova receita', icon: HandCoins },
          { id: 'onOverdue', label: 'Ver atrasos', icon: CircleAlert },
          ...(quick.onDebts ? [{ id: 'onDebts', label: 'Fiados e cobranças', icon: NotebookTabs }] : []),
        ]}
        onPress={id => press[id]?.()}
      />
    </section>
  )
}
