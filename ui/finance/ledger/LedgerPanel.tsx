/*
 * Lays out one type of bill, payable or receivable: search, table and foot, beside them a column
 * for what is chosen, and a corner button with the next step. useLedger supplies the list, the
 * ticks, the actions and the open dialog, while the component keeps the pressed row and the view.
 * Ticks outrank the pressed row: column, corner and the delete key look at ticked entries first,
 * then at the pressed one, and with neither the column falls back to the overview. Filters and
 * pages change through list.ask, and a changed question drops the pressed row.
 */
import '../../../assets/styles/office.css'
import './ledger.css'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { EntryType, LedgerEntry } from '../../../common/finance/ledger'
import { Button } from '../../shell/kit/buttons/Button'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { ChosenEntry } from './chosen/ChosenEntry'
import { LedgerCorner } from './chosen/LedgerCorner'
import { LedgerOverview, type LedgerView } from './chosen/LedgerOverview'
import { MarkedColumn } from './chosen/MarkedColumn'
import { LedgerSums } from './dialogs/entry/LedgerTotals'
import { activeFilters, everyEntry, type LedgerFiltersState } from './list/filters'
import { LedgerTable } from './list/LedgerTable'
import { LedgerTools } from './list/LedgerTools'
import { PeopleTable } from './list/PeopleTable'
import { useLedger } from './use-ledger'
import { useSearchBehind } from './use-search-behind'

/**
 * The filter state belongs to the caller, so the remount for another type doesn't reset it here.
 * Without onReopen the column offers no reopening, and without onNew the corner asks the user to
 * choose something.
 */
type LedgerPanelProps = {
  type: EntryType
  filters: LedgerFiltersState
  /** Stands above the search: where else one may look. */
  above?: ReactNode
  /** What is needed now and then: to import, to export. */
  tools?: readonly MenuItem[]
  /** Enters a bill of this type. */
  onNew?(): void
  /** Opens a paid entry again and gives its payments back. */
  onReopen?(entry: LedgerEntry): void
}

/** What the shop owes, or is owed: the list, what is chosen of it, and the next step. Fills a `main.split.office.with-sum`. */
export const LedgerPanel = (props: LedgerPanelProps) => <Ledger key={props.type} {...props} />

/**
 * Mounted under a key of its type: going from payable to receivable starts a new one, so the
 * pressed row, the view and the state inside useLedger never point at entries of the other type.
 */
function Ledger({ type, filters, above, tools = [], onNew, onReopen }: LedgerPanelProps) {
  const ledger = useLedger(type, filters, { onReopen })
  const { list, marked, show, party } = ledger
  const { entries } = marked
  // Holds an id rather than the entry, so after a reload the column shows the figures of the new
  // rows. 0 means that no row is pressed.
  const [pressed, press] = useState(0)
  const [view, look] = useState<LedgerView>('accounts')
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { rows, found, today } = list
  // One tick is enough: the column then lists the ticked entries, and the table no longer
  // highlights the pressed row.
  const several = entries.length > 0
  // Paid or deleted, it may have left the list: nothing is done to what nobody sees.
  const chosen = rows?.find(({ id }) => id === pressed)
  // With one party singled out the table shows bills whatever the view says. The view itself isn't
  // touched, so leaving the party brings the people back.
  const people = view === 'people' && !party

  useListKeys({
    search,
    next: corner,
    turn: { page: list.page, pages: list.pages, go: page => list.ask({ page }) },
    onAll: () => marked.markAll(),
    // Goes back one step at a time: the first press takes the ticks away and a row pressed earlier
    // shows in the column again, the next press lets go of that row too.
    onClear: () => (several ? marked.mark([]) : press(0)),
    // Follows the same precedence as the column, so a pressed row hidden behind ticks isn't what
    // gets deleted.
    onDelete: () => ledger.act('delete', several ? entries : chosen ? [chosen] : []),
  })
  // Whoever looks for other bills, and is faster than the answer, must not pay the former one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is what changes.
  useEffect(() => press(0), [ledger.question])
  useSearchFocus([rows, several, chosen?.id, people], search)
  useSearchBehind(ledger.dialog, search)

  // Shared by the tools and the corner, which take turns: the corner enters a new bill while
  // nothing is chosen, and the tools get onNew once the corner is needed for the chosen entries.
  const newLabel = type === 'receivable' ? 'Nova conta a receber' : 'Nova conta a pagar'
  return (
    <>
      <div className="work listing ledger-list">
        {above}
        <LedgerTools
          list={list}
          field={search}
          party={party && { name: party.name, leave: ledger.leaveParty }}
          newLabel={newLabel}
          onNew={several || chosen ? onNew : undefined}
          tools={[{ label: 'Atualizar', onPress: list.reload }, ...tools, ...ledger.tools]}
        />
        {list.error ? (
          <RequestFailed error="Não foi possível carregar as contas." onRetry={list.reload} />
        ) : people ? (
          <PeopleTable list={list} onOpen={ledger.openGroup} />
        ) : (
          <LedgerTable
            list={list}
            marked={marked}
            chosen={several ? undefined : chosen?.id}
            onChoose={({ id }) => press(id)}
            onOpen={({ id }) => show({ kind: 'detail', id })}
            empty={
              <EmptyState title="Nenhuma conta neste filtro." text="">
                {(filters.filters.search || activeFilters(filters.filters).length > 0) && (
                  <Button onClick={() => list.ask(everyEntry)}>Mostrar todas</Button>
                )}
              </EmptyState>
            }
          />
        )}
        <footer className="foot">
          <LedgerSums of={found?.totals} busy={list.loading} />
          {!people && (
            <Pagination
              page={list.page}
              pages={list.pages}
              total={found?.total ?? 0}
              pageSize={found?.pageSize ?? list.filters.pageSize}
              loading={!rows}
              onPage={page => list.ask({ page })}
            />
          )}
        </footer>
      </div>
      {several ? (
        <MarkedColumn
          entries={entries}
          total={found?.total ?? 0}
          busy={ledger.busy}
          act={action => ledger.act(action, entries)}
          onAll={() => marked.markAll()}
          onClear={() => marked.mark([])}
        />
      ) : chosen ? (
        <ChosenEntry
          key={chosen.id}
          entry={chosen}
          today={today}
          show={show}
          onParty={ledger.openParty}
          onReopen={onReopen}
          onClose={() => press(0)}
        />
      ) : (
        <LedgerOverview list={list} party={party?.name} view={view} onView={look} />
      )}
      <LedgerCorner
        ref={corner}
        type={type}
        entries={several ? entries : chosen ? [chosen] : []}
        act={ledger.act}
        onDetail={({ id }) => show({ kind: 'detail', id })}
        newLabel={newLabel}
        onNew={onNew}
      />
      {ledger.dialog}
    </>
  )
}
