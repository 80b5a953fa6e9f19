/*
 * Shows what was left of the period's income: the net result and its margin on top, a breakdown
 * beneath, then the indicators and the button for a new expense. All of it reads one figures
 * object. While its found is missing, the answer draws a skeleton and the breakdown is left out. A
 * new period goes back through figures.ask, from the field in Question or from the best-month
 * handler, and the page is drawn again from what figures then holds.
 */
import { Download, Printer } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import type { FinanceDashboard, FinanceIndicators } from '../../../common/finance/dashboard'
import type { EntryType } from '../../../common/finance/ledger'
import { currency } from '../../../common/money'
import { paidSales, withPaidBillsUntil } from '../../../common/reports/holds'
import { Button, type ButtonProps } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { numberText } from '../../shell/kit/fields/number-text'
import { EvolutionChart } from '../../shell/kit/figures/EvolutionChart'
import { Head } from '../../shell/kit/figures/Head'
import { Total } from '../../shell/kit/figures/Total'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { BestPeriods } from './BestPeriods'
import { Composition, PaymentMethods } from './Composition'
import { Indicators, type IndicatorsProps } from './Indicators'
import { withMonth } from './period/period'
import { FiguresState, Question } from './Question'
import type { Figures } from './use-figures'

/**
 * The keys name the fields that EvolutionChart reads from the rows of found.series, so a renamed
 * field there has to be renamed here too.
 */
const series = [
  { key: 'gross', label: 'Faturamento bruto', color: 'var(--text)' },
  { key: 'net', label: 'Resultado líquido', color: 'var(--success)' },
]

/** What the shop really earned: one figure, how it came about day by day, and where the money went. */
export function Overview({
  figures,
  tabs,
  save,
  onNew,
  ...indicators
}: {
  figures: Figures
  tabs: ReactNode
  /**
   * Spread onto the download button, so the caller decides what is saved and when the button is
   * busy or disabled.
   */
  save: Pick<ButtonProps, 'busy' | 'disabled' | 'onClick'>
  onNew(type: EntryType): void
} & Pick<IndicatorsProps, 'onOpen' | 'onOverdue' | 'onDebts'>) {
  // The best-month handler reads found and the first of its bestMonths unchecked, so Indicators
  // may call it only when both exist.
  const { found } = figures
  const next = useRef<HTMLButtonElement>(null)
  // The same ref goes to the hook and to NextStep, which lets the keyboard handling reach the
  // button.
  useListKeys({ next })
  return (
    <>
      <div className="work finance-overview">
        {tabs}
        <Question words="Quanto sobrou" figures={figures}>
          <span className="tools">
            <Button icon={Download} {...save}>
              Baixar Excel
            </Button>
            <IconButton icon={Printer} label="Imprimir visão" onClick={() => window.print()} />
          </span>
        </Question>
        <Answer of={found?.summary} former={figures.former}>
          {found && <small className="quiet">{holdsOf(found)}</small>}
          <FiguresState of={figures} />
        </Answer>
        {found && <Breakdown of={found} />}
      </div>
      <Indicators
        of={found}
        onReceivable={() => onNew('receivable')}
        onBestMonth={() => figures.ask(withMonth(figures.asked, found!.bestMonths[0]!.period_key))}
        {...indicators}
      />
      <NextStep ref={next} shortcut="Ctrl+Enter" onClick={() => onNew('payable')}>
        Nova despesa
      </NextStep>
    </>
  )
}

/** What the sum came from besides the sales; its parts stand further down. */
function holdsOf({ summary, period }: FinanceDashboard): string {
  // Bills and waste are named together, and only when they come to something: 300 and 20 add the
  // currency text of 320 in brackets, while 0 and 0 leave the brackets out.
  const bills = summary.operating_expenses_total + summary.waste_total
  return `${paidSales}, ${withPaidBillsUntil(period.dateTo)}${bills > 0 ? ` (${currency(bills)})` : ''}`
}

/**
 * The result and the margin are tested for loss separately, each by its own sign, and zero counts
 * as a gain. An aria-busy of undefined drops the attribute altogether once the figures are no
 * longer former ones.
 */
const Answer = ({
  of: summary,
  former,
  children,
}: {
  of: FinanceIndicators | undefined
  former: boolean
  children: ReactNode
}) => (
  <div className="answer" aria-busy={former || undefined}>
    {summary ? (
      <span className={summary.real_net_profit < 0 ? 'loss' : undefined}>
        <Total of={summary.real_net_profit} />
      </span>
    ) : (
      <b className="total">
        <Skeleton>0.000,00</Skeleton>
      </b>
    )}
    <p>
      <b className={summary && summary.margin_percent < 0 ? 'loss' : 'gain'}>
        {summary && `Margem ${numberText(summary.margin_percent, 1)}%`}
      </b>
      <span>Lucro líquido real</span>
      {children}
    </p>
  </div>
)

/**
 * Takes found as present, so the caller has to check it first.
 */
const Breakdown = ({ of: found }: { of: FinanceDashboard }) => (
  <>
    <section>
      <Head
        above="EVOLUÇÃO DO RESULTADO"
        title="Faturamento bruto e lucro líquido"
        below="Consulte o resultado por data, depois de custos, taxas, impostos e despesas."
      />
      <EvolutionChart rows={found.series} rowKey="period_key" series={series} label="Faturamento e resultado líquido" />
    </section>
    <div className="finance-parts">
      <Composition of={found.summary} />
      <PaymentMethods of={found.payments} />
      <BestPeriods of={found} />
    </div>
  </>
)
