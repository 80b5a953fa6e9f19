/*
 * Lists costs and losses, shows details or sums beside them, and opens the dialogs that write or
 * remove an entry. The page waits for the business date before it mounts Costs, which needs it for
 * its first view. From there useCosts supplies the view and its data, and local state adds only
 * the chosen row and the open dialog. Saving leads back through ask and removing through reload,
 * so the list is never patched by hand.
 */
import '../../../assets/styles/office.css'
import './costs.css'
import { type ReactNode, useRef, useState } from 'react'
import type { CostKind, CostListRow } from '../../../common/finance/cost'
import { rendererApi } from '../../shell/client'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { withDay } from '../with-day'
import { CostTools, newLabel } from './CostTools'
import { CostEntryDialog, type CostSaved } from './entry/CostEntryDialog'
import { ChosenCost } from './list/ChosenCost'
import { CostOverview } from './list/CostOverview'
import { CostTable } from './list/CostTable'
import { RemoveCostDialog } from './RemoveCostDialog'
import { CostReport } from './report/CostReport'
import { CostShares } from './report/CostShares'
import { pageSize, useCosts } from './use-costs'

/** What the shop spends beside its bills, and what it loses. */
export function CostsWastePage() {
  const clock = useRequest('settings:business-clock')
  if (clock.data) return <Costs today={clock.data.date} />
  return (
    <main className="split office">
      <div className="work">{clock.error && <RequestFailed error={clock.error} onRetry={clock.reload} />}</div>
    </main>
  )
}

/**
 * One value holds whichever dialog is open, so the two can't be open together, and each carries
 * what it needs from the moment it was opened.
 */
type Opened =
  | { kind: 'remove'; entry: CostListRow }
  | { kind: 'entry'; of: CostKind; entry?: CostListRow | undefined; today: string }

function Costs({ today }: { today: string }) {
  const [opened, open] = useState<Opened>()
  // Only the id is kept, and 0 means that nothing is chosen. The row is looked up in the current
  // list at each render, so it shows fresh data after a reload.
  const [chosenId, choose] = useState(0)
  const { run } = useRun()
  const costs = useCosts(today, !!opened)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { view, ask, list, report, total, pages } = costs
  const { tab } = view
  // When the chosen row isn't in the loaded list, this is undefined, and the side panel and corner
  // button fall back to their state without a choice.
  const chosen = list?.rows.find(({ id }) => id === chosenId)
  const turn = (page: number) => ask({ page })

  // Today is the day on which it is written down: the page may stand open over midnight.
  const write = (of: CostKind, entry?: CostListRow) =>
    run('open', async () => {
      // The date is asked for before the dialog opens, so a failure here leaves it closed and is
      // handled by run.
      const { date } = await rendererApi.invoke('settings:business-clock')
      open({ kind: 'entry', of, entry, today: date })
    })
  // Reports have no kind of their own, so a new entry from there is an expense.
  const writeNew = () => write(tab === 'waste' ? 'waste' : 'expense')
  // Without a chosen row this does nothing, so the delete key can be wired to it at all times.
  const remove = () => chosen && open({ kind: 'remove', entry: chosen })
  const close = () => open(undefined)

  // Closes first, then moves the view to where the saved entry can be seen. A new entry empties
  // the search, whose words might hide it, while an edit keeps the current page. A waste entry
  // also switches the tab, because the expense dialog stores waste once goods are listed in it.
  function saved({ kind, date, message, isNew }: CostSaved) {
    close()
    notify(message)
    ask({
      ...withDay(view, date),
      ...(isNew ? { search: '' } : { page: view.page }),
      ...(kind === 'waste' && { tab: 'waste' }),
    })
  }

  useListKeys({
    search,
    next: corner,
    turn: { page: view.page, pages, go: turn },
    onClear: () => choose(0),
    onDelete: remove,
  })
  useSearchFocus([list, chosen, tab], search)

  const pager = pages > 1 && (
    <Pagination page={view.page} pages={pages} total={total} pageSize={pageSize} onPage={turn} />
  )
  // An error takes over the work area only when there is neither a list nor a report to show; with
  // either at hand, that stays visible.
  const failed = !list && !report && costs.error
  return (
    <main className="split office with-sum">
      <div className={tab === 'reports' ? 'work cost-report' : 'work listing cost-list'}>
        <CostTools costs={costs} today={today} field={search} onNew={chosen && writeNew} />
        {failed ? (
          <RequestFailed error={failed} onRetry={costs.reload} />
        ) : tab === 'reports' ? (
          report && <CostReport report={report}>{pager}</CostReport>
        ) : (
          <>
            <CostTable
              costs={costs}
              chosenId={chosen?.id}
              onChoose={({ id }) => choose(id)}
              onOpen={entry => write(entry.kind, entry)}
            />
            <footer className="foot">
              <dl aria-busy={costs.loading || undefined}>
                <Sum name="Lançamentos">{list?.total}</Sum>
                <Sum name="Total">{list && moneyText(list.amount)}</Sum>
                <Sum name="Desconta do lucro">{list && moneyText(list.counted)}</Sum>
              </dl>
              {pager}
            </footer>
          </>
        )}
      </div>
      {tab === 'reports' ? (
        <CostShares report={report} />
      ) : chosen ? (
        <ChosenCost key={chosen.id} entry={chosen} onRemove={remove} onClose={() => choose(0)} />
      ) : (
        <CostOverview costs={costs} />
      )}
      {chosen ? (
        <NextStep ref={corner} shortcut="Ctrl+Enter" total={chosen.amount} onClick={() => write(chosen.kind, chosen)}>
          Editar
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={writeNew}>
          {newLabel(tab)}
        </NextStep>
      )}
      {opened?.kind === 'entry' && (
        <CostEntryDialog kind={opened.of} entry={opened.entry} today={opened.today} onClose={close} onDone={saved} />
      )}
      {opened?.kind === 'remove' && (
        <RemoveCostDialog
          entry={opened.entry}
          onClose={close}
          onDone={message => {
            close()
            notify(message)
            // The removed row is gone from the reloaded list, so the lookup by chosenId clears the
            // choice by itself.
            costs.reload()
          }}
        />
      )}
    </main>
  )
}

/**
 * Only null and undefined become a dash, as before the list has loaded; a count of 0 is shown as
 * 0.
 */
const Sum = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children ?? '—'}</dd>
  </div>
)
