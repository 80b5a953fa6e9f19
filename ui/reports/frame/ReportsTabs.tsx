import { flushSync } from 'react-dom'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { Tag } from '../../shell/kit/figures/Tag'
import { type ReportsTab, setReports, useReports } from '../store'

/** Each part of the screen draws the tabs anew: who goes through them with the arrow keys stays on them. */
function go(tab: ReportsTab): void {
  const byKey = document.activeElement?.matches('[role="tab"]:focus-visible')
  flushSync(() => setReports({ tab }))
  if (byKey) document.querySelector<HTMLElement>('main [role="tab"][aria-selected="true"]')?.focus()
}

/** Where one asks, and the parts of the shop at a glance, each with what waits there. */
export function ReportsTabs() {
  const value = useReports(state => state.tab)
  const rejected = useReports(state => state.overview?.fiscal.rejected ?? 0)
  const overdue = useReports(state => state.overview?.summary.creditOverdueCount ?? 0)
  const tab = (value: ReportsTab, label: string, waiting = 0) => ({
    value,
    label: (
      <>
        {label}
        {waiting > 0 && <Tag type="error">{waiting}</Tag>}
      </>
    ),
  })
  return (
    <div className="reports-tabs">
      <Tabs
        label="Áreas da central de inteligência"
        value={value}
        onChange={go}
        tabs={[
          tab('library', 'Todos os relatórios'),
          tab('overview', 'Visão geral'),
          tab('sales', 'Vendas'),
          tab('goals', 'Metas'),
          tab('products', 'Produtos / SKU'),
          tab('finance', 'Financeiro'),
          tab('cash', 'Caixa'),
          tab('fiscal', 'Fiscal', rejected),
          tab('credit', 'Fiados / carnês', overdue),
        ]}
      />
    </div>
  )
}
