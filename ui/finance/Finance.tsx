/*
 * Waits for the shop's business date, then shows one finance tab at a time. `Finance` holds what
 * the tabs share: the figures, the ledger filters and the steps with their dialog. Each tab gets
 * these as props and reports back through callbacks, so a choice on the overview can set a ledger
 * filter and change the tab in one go.
 */
import '../../assets/styles/office.css'
import '../../assets/styles/report.css'
import './overview/overview.css'
import { useNavigate } from 'react-router'
import type { MenuItem } from '../shell/kit/choices/PopupMenu'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useShell } from '../shell/layout/shell'
import { useRequest } from '../shell/request'
import { BankCharges } from './charges/BankCharges'
import { LedgerPanel } from './ledger/LedgerPanel'
import { useLedgerFilters } from './ledger/list/filters'
import { FinanceTabs, useFinanceTab } from './overview/FinanceTabs'
import { DrawerList } from './overview/lists/DrawerList'
import { ExpenseList } from './overview/lists/ExpenseList'
import { SalesList } from './overview/lists/SalesList'
import { Overview } from './overview/Overview'
import { useFigures } from './overview/use-figures'
import { useFinanceLink } from './use-finance-link'
import { useFinanceSteps } from './use-finance-steps'

/** What the shop earned, and what it owes and is owed. */
export function FinanceScreen() {
  // `Finance` is mounted only once the date is there, so its hooks can count on `today`. Until
  // then the frame stays empty, or offers a retry when the request failed.
  const clock = useRequest('settings:business-clock')
  if (clock.data) return <Finance today={clock.data.date} />
  return (
    <main className="split office">
      <div className="work">{clock.error && <RequestFailed error={clock.error} onRetry={clock.reload} />}</div>
    </main>
  )
}

function Finance({ today }: { today: string }) {
  const link = useFinanceLink()
  const [tab, go] = useFinanceTab(link.tab)
  // The days of a link go to one place only. A link to the overview gives them to the figures and
  // leaves the ledger filters empty; a link to another tab does the reverse.
  const figures = useFigures(today, link.tab === 'overview' ? link.days : undefined)
  const filters = useLedgerFilters(link.tab === 'overview' ? {} : link.days)
  const steps = useFinanceSteps(figures)
  const navigate = useNavigate()
  const { menu } = useShell('menu')
  const tabs = <FinanceTabs figures={figures} value={tab} onChange={go} />
  const period = { figures, tabs }
  const save = { busy: steps.saving, disabled: steps.busy, onClick: steps.savePeriod }

  // The charges load their own data and need no figures, so this tab leaves early with a simpler
  // frame. The dialog of the steps is rendered here too, as the other return is not reached.
  if (tab === 'charges')
    return (
      <main className="work finance-charges">
        {tabs}
        <BankCharges />
        {steps.dialog}
      </main>
    )
  return (
    <main className={tab === 'overview' ? 'split office' : 'split office with-sum'}>
      {tab === 'overview' && (
        <Overview
          {...period}
          save={save}
          onNew={steps.enter}
          onOpen={go}
          onOverdue={() => {
            // The filters are held above `LedgerPanel`, so what is asked here is already set when
            // the panel mounts for the receivables.
            filters.ask({ status: 'overdue' })
            go('receivable')
          }}
          onDebts={menu.some(({ route }) => route === '/fiados') ? () => navigate('/fiados') : undefined}
        />
      )}
      {tab === 'sales' && <SalesList {...period} save={save} />}
      {tab === 'cash_movements' && <DrawerList {...period} save={save} />}
      {tab === 'expenses' && (
        <ExpenseList
          {...period}
          onNew={() => steps.enter('payable', 'Despesas operacionais')}
          onEdit={steps.edit}
          onReopen={steps.reopen}
        />
      )}
      {(tab === 'payable' || tab === 'receivable') && (
        <LedgerPanel
          type={tab}
          filters={filters}
          above={tabs}
          tools={toolsOf(tab)}
          onNew={() => steps.enter(tab)}
          onReopen={steps.reopen}
        />
      )}
      {steps.dialog}
    </main>
  )

  // Only payables offer the reading of a slip. The export gets the ledger filters now in force, so
  // it is asked for with the same choice the panel was given.
  function toolsOf(type: 'payable' | 'receivable'): MenuItem[] {
    const readSlip = { label: 'Ler boleto / foto / PDF', disabled: steps.busy, onPress: steps.readSlip }
    return [
      ...(type === 'payable' ? [readSlip] : []),
      { label: 'Importar planilha', disabled: steps.busy, onPress: () => steps.chooseSheet(type) },
      { label: 'Exportar contas', disabled: steps.busy, onPress: () => steps.saveAccounts(type, filters.filters) },
    ]
  }
}
