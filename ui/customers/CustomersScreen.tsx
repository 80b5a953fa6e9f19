/*
 * Draws the customer list with its tools, its sums and a side panel for what is marked or chosen,
 * and opens the detail, editor, import and deletion dialogs over it. The list's query, the marks
 * and the chosen id are separate states that meet in Customers. Changes of the query go through a
 * wrapped ask, so that marks and choice can follow them. One run and busy pair is shared by
 * marking and by the actions, and busy locks the tools and the deletion key. A boundary around it
 * all offers a retry when drawing fails.
 */
import '../../assets/styles/office.css'
import '../../assets/styles/customers.css'
import { type ReactNode, useRef, useState } from 'react'
import { allAsMade } from '../../common/reports/holds'
import type { CustomerListRow, CustomerSummary } from '../../main/customers/list/types'
import { Button } from '../shell/kit/buttons/Button'
import type { MenuItem } from '../shell/kit/choices/PopupMenu'
import { moneyText } from '../shell/kit/fields/money-text'
import { EmptyState } from '../shell/kit/lists/EmptyState'
import { Pagination } from '../shell/kit/lists/Pagination'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { useShell } from '../shell/layout/shell'
import { useAtHost } from '../shell/layout/use-at-host'
import { useRun } from '../shell/use-run'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { writeEmail, writeWhatsApp } from './contact'
import { DataBoundary } from './DataBoundary'
import { CustomerDetailPanel } from './detail/CustomerDetailPanel'
import { CustomerEditor } from './editor/CustomerEditor'
import { CustomerImportWizard } from './import/CustomerImportWizard'
import { ChosenCustomer } from './list/ChosenCustomer'
import { Corner } from './list/Corner'
import { CustomerDeletionDialog } from './list/CustomerDeletionDialog'
import { CustomerTable } from './list/CustomerTable'
import { CustomerTools } from './list/CustomerTools'
import { MarkedCustomers } from './list/MarkedCustomers'
import { NobodyFound } from './list/NobodyFound'
import { NothingChosen } from './list/NothingChosen'
import type { ListQuery } from './list/query'
import { useCustomerActions } from './list/use-customer-actions'
import { useCustomerList } from './list/use-customer-list'
import { useMarked } from './list/use-marked'
import { useCustomerLink } from './use-customer-link'

/**
 * No `of` is passed to the boundary, so it stays in the failed state until retry is pressed. Retry
 * mounts Customers afresh, with its marks, choice and open dialogs gone.
 */
export const CustomersScreen = () => (
  <DataBoundary
    route="/clientes"
    instead={retry => (
      <main className="work">
        <div role="alert">
          <EmptyState
            title="Não foi possível mostrar todos os dados deste cliente"
            text="O caixa continua aberto. A falha foi registrada; tente recarregar a ficha sem sair do módulo Clientes."
          >
            <Button look="primary" onClick={retry}>
              Tentar novamente
            </Button>
          </EmptyState>
        </div>
      </main>
    )}
  >
    <Customers />
  </DataBoundary>
)

/**
 * Partial, because a new customer starts with little more than active set to 1. Without a tab the
 * editor is left to its own first one.
 */
type Edited = { customer: Partial<CustomerListRow>; tab?: string }

/** The shop's customers: who they are, what they owe, and the next step with one or with many of them. */
function Customers() {
  const { busy, run } = useRun()
  const loaded = useCustomerList()
  const marked = useMarked(loaded, run)
  // 0 stands for nobody chosen.
  const [chosenId, choose] = useState(0)
  // Everything below must use this list and not loaded, or a new search would pass by the choice
  // and the marks.
  const list = {
    ...loaded,
    // What counts is that the key is there, not its value: { search: '' } drops the choice as
    // well, while { page: 3 } keeps it.
    ask(change: Partial<ListQuery>) {
      // Whoever looks for somebody else, and is faster than the answer, must not charge the former one.
      if ('search' in change) choose(0)
      marked.askList(change)
    },
  }
  // Deletion has three ways in: the marked ids, the single id from the detail panel, and the whole
  // company from the tools. They share one confirmation dialog, and the detail is closed through
  // the callback given to remove.
  const actions = useCustomerActions(list, marked, run)
  const [opened, open] = useState<{ id: number }>()
  const [edited, setEdited] = useState<Edited>()
  const { managedTerminal } = useShell('managedTerminal')
  const atHost = useAtHost(
    'Clientes são cadastrados e alterados no computador Host. Durante uma venda, “Selecionar cliente” cadastra um novo.',
  )
  // New and existing customers both reach the editor through here, so the Host rule stands in one
  // place. Calling setEdited with a record elsewhere would go round it.
  const edit = (record: Edited) => atHost(() => setEdited(record))
  const [importing, setImporting] = useState(false)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)

  const { query, found, rows, total, pages } = list
  // Looked up in the loaded rows each time, so the side panel shows fresh data after a reload. If
  // the chosen customer is not on the current page this is undefined and the panel falls back to
  // its empty state, though the id is kept.
  const chosen = rows?.find(({ id }) => id === chosenId)
  // True from the first mark on, not from the second.
  const several = marked.ids.size > 0
  useListKeys({
    search,
    next: corner,
    turn: { page: query.page, pages, go: page => list.ask({ page }) },
    onAll: marked.markAll,
    // Clearing works in two steps: with marks present the first press removes them and keeps the
    // choice, and the next one lets go of the chosen customer.
    onClear: () => (several ? marked.mark([]) : choose(0)),
    // The key does nothing without marks or while another action runs, so a second deletion cannot
    // be asked for in the middle of one.
    onDelete: () => several && !busy && actions.askDeletion(marked.ids),
  })
  useCustomerLink(id => open({ id }))
  useSearchFocus([query, rows, several, chosen], search)

  // An empty name spreads to nothing: create() gives { active: 1 }, and create('Ana') gives {
  // active: 1, name: 'Ana' }.
  const create = (name = '') => edit({ customer: { active: 1, ...(name && { name }) } })
  const tools: MenuItem[] = [
    { label: 'Atualizar', disabled: list.loading, onPress: () => list.load() },
    { label: 'Importar', disabled: !!busy, onPress: () => setImporting(true) },
    { label: 'Exportar', disabled: !!busy, onPress: actions.exportAll },
    { label: 'Excluir todos os clientes', disabled: !!busy || list.loading, onPress: actions.askCompanyDeletion },
  ]
  // An error takes the table's place only when there are no rows at all; rows already loaded stay
  // in view. An empty result has its own message, and the first load falls through to the table.
  // At the side, marks win over a chosen customer, and the table is then told that nobody is
  // chosen. The sought name reaches the corner only once an answer has come with a total of 0 and
  // nothing is loading.
  return (
    <main className="split office with-sum">
      <div className="work listing customer-list">
        <CustomerTools
          list={list}
          field={search}
          onNew={several || chosen ? () => create() : undefined}
          tools={tools}
        />
        {!rows && list.error ? (
          <RequestFailed error={list.error} onRetry={list.load} />
        ) : rows?.length === 0 ? (
          <NobodyFound list={list} />
        ) : (
          <CustomerTable
            list={list}
            selected={marked.ids}
            onSelect={marked.mark}
            chosen={several ? 0 : chosenId}
            onChoose={({ id }) => choose(id)}
            onOpen={open}
          />
        )}
        <footer className="foot">
          <Sums of={found?.summary} loading={list.loading} />
          <Pagination
            page={query.page}
            pages={pages}
            total={total}
            pageSize={query.pageSize}
            loading={list.loading && !rows}
            onPage={page => list.ask({ page })}
          />
        </footer>
      </div>
      {several ? (
        <MarkedCustomers
          known={marked.known}
          count={marked.ids.size}
          debt={marked.debt}
          total={total}
          busy={!!busy}
          preparing={busy === 'select'}
          edit={actions.edit}
          onEdit={actions.setEdit}
          onAll={marked.markAll}
          onClear={() => marked.mark([])}
          onDelete={() => actions.askDeletion(marked.ids)}
        />
      ) : chosen ? (
        <ChosenCustomer
          key={chosen.id}
          customer={chosen}
          onEdit={() => edit({ customer: chosen })}
          onDetail={() => open(chosen)}
          onClose={() => choose(0)}
          onWhatsApp={() => writeWhatsApp(chosen)}
          onEmail={() => writeEmail(chosen, 'Atendimento QuorvoOnline')}
        />
      ) : (
        <NothingChosen list={list} />
      )}
      <Corner
        ref={corner}
        marked={marked.ids.size}
        edit={actions.edit}
        busy={busy}
        chosen={chosen}
        sought={found && !total && !list.loading ? query.search.trim() : ''}
        onApply={actions.applyEdit}
        onDetail={open}
        onNew={create}
      />

      {opened && (
        <CustomerDetailPanel
          key={opened.id}
          customer={opened}
          onClose={() => open(undefined)}
          onEdit={(customer, tab) => {
            // On a managed terminal the detail stays open underneath; elsewhere it makes room for
            // the editor. Either way the edit is asked for next.
            if (!managedTerminal) open(undefined)
            edit({ customer, tab })
          }}
          onDelete={id => actions.askDeletion([id])}
        />
      )}
      {edited && (
        <CustomerEditor
          {...edited}
          onClose={() => setEdited(undefined)}
          onSaved={() => {
            // The reload renews the row in the table and, since the chosen customer is taken from
            // the rows, the side panel with it.
            setEdited(undefined)
            list.load()
          }}
        />
      )}
      {importing && (
        <CustomerImportWizard
          onClose={() => setImporting(false)}
          onDone={() => list.ask({ search: '', status: 'all', debt: 'all' })}
        />
      )}
      {actions.deletion && (
        <CustomerDeletionDialog
          deletion={actions.deletion}
          onClose={actions.forgetDeletion}
          onConfirm={answer => actions.remove(answer, () => open(undefined))}
        />
      )}
    </main>
  )
}

/** Of everybody whom the list found, on all of its pages. */
function Sums({ of: summary, loading }: { of: CustomerSummary | undefined; loading: boolean }) {
  // A dash stands for a value not yet known. Since ?? lets 0 through, a shop without active
  // customers shows 0 and not a dash.
  const sum = (name: string, text: ReactNode, extra = false, holds?: string) => (
    <div data-extra={extra || undefined} title={holds}>
      <dt>{name}</dt>
      <dd>{text ?? '—'}</dd>
    </div>
  )
  return (
    <dl aria-busy={loading || undefined}>
      {sum('Clientes ativos', summary?.active_count, true)}
      {sum('Total comprado', summary && moneyText(summary.total_spent), true, allAsMade)}
      {sum('Dívidas em aberto', summary && moneyText(summary.debt_open))}
      {sum('Dívidas atrasadas', summary && moneyText(summary.debt_overdue))}
    </dl>
  )
}
