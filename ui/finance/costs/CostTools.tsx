/*
 * Draws the controls that decide which costs are shown, and holds none of the choices itself. Each
 * control reads its value from costs.view and sends a partial change through ask, so tab, search
 * and dates have a single source. The reports tab swaps the word search for quick periods; the two
 * date fields stay on every tab.
 */
import { Plus, RefreshCw } from 'lucide-react'
import type { ReactNode, RefObject } from 'react'
import { shiftDate } from '../../../common/dates'
import type { CostKind } from '../../../common/finance/cost'
import { rendererApi } from '../../shell/client'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import { type Costs, type CostTab, monthUntil } from './use-costs'

const tabs: readonly (readonly [CostTab, string, string])[] = [
  ['expense', 'Despesas', 'Fixas, variáveis, únicas e mensais'],
  ['waste', 'Desperdícios', 'Perdas com data, valor e motivo'],
  ['reports', 'Custos + sangrias', 'Dia, semana, mês e destino das retiradas'],
]

/** Which costs are looked at: of which kind, of which days, and by words. */
export function CostTools({
  costs,
  today,
  field,
  onNew,
}: {
  costs: Costs
  today: string
  /**
   * The page owns this ref in order to focus the search; it has nothing to point at on the reports
   * tab, where the search isn't drawn.
   */
  field: RefObject<HTMLInputElement | null>
  /** Missing while the corner does it. */
  onNew: (() => void) | undefined
}) {
  const { view, ask, loading, reload } = costs
  // The field's name doubles as the key of the change, so one builder serves both ends of the
  // range without touching the other end.
  const day = (name: 'dateFrom' | 'dateTo', label: string): ReactNode => (
    <label className="cost-day">
      {label}
      <input className="input" type="date" value={view[name]} onChange={event => ask({ [name]: event.target.value })} />
    </label>
  )
  return (
    <>
      <Tabs
        label="Custos"
        value={view.tab}
        onChange={tab => ask({ tab })}
        tabs={tabs.map(([value, label, title]) => ({ value, label: <span title={title}>{label}</span> }))}
      />
      <header className="tools cost-tools">
        {view.tab === 'reports' ? (
          <QuickPeriods costs={costs} today={today} />
        ) : (
          <ListSearch
            field={field}
            label="Pesquisar lançamentos"
            placeholder={searchHint(view.tab)}
            clearLabel="Limpar pesquisa"
            value={view.search}
            onChange={search => ask({ search })}
            answered={!loading}
            onGo={reload}
          />
        )}
        {day('dateFrom', 'De')}
        {day('dateTo', 'Até')}
        <IconButton icon={RefreshCw} label={view.tab === 'reports' ? 'Gerar' : 'Atualizar'} onClick={reload} />
        {onNew && <IconButton icon={Plus} label={newLabel(view.tab)} onClick={onNew} />}
      </header>
    </>
  )
}

const searchHint = (kind: CostKind) => `${kind === 'waste' ? 'Motivo' : 'Despesa'}, categoria ou observação...`

/**
 * The reports tab counts as an expense here, which matches what the page opens from that tab.
 */
export const newLabel = (tab: CostTab): string => (tab === 'waste' ? 'Novo desperdício' : 'Nova despesa')

/**
 * Each period ends today and defines only its start. Both ends count, so the week goes back 6 days
 * to cover 7: from the 4th to the 10th, for example.
 */
const periods: readonly { value: string; label: string; from(today: string): string }[] = [
  { value: 'day', label: 'Dia', from: today => today },
  { value: 'week', label: 'Semana', from: today => shiftDate(today, -6) },
  { value: 'month', label: 'Mês', from: today => monthUntil(today).dateFrom },
]

/** Today is the day on which it is pressed: the page may stand open over midnight. */
function QuickPeriods({ costs: { view, ask }, today }: { costs: Costs; today: string }) {
  // The pressed period isn't stored but worked out from the dates, so dates typed by hand light up
  // a period too if they fit. Where two periods share a start, the earlier one in the list wins;
  // with no match, none is marked.
  const current = periods.find(({ from }) => view.dateTo === today && view.dateFrom === from(today))
  return (
    <Segmented
      label="Período"
      choices={periods}
      value={current?.value ?? ''}
      onChange={async chosen => {
        // Both ends are computed from this fresh date rather than from the today prop, which may
        // be a day behind.
        const { date } = await rendererApi.invoke('settings:business-clock')
        // The lookup can't fail, because the choices on offer are this same array.
        ask({ dateFrom: periods.find(({ value }) => value === chosen)!.from(date), dateTo: date })
      }}
    />
  )
}
