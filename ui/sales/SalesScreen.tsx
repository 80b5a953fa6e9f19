/*
 * Shows a filtered, paged list of sales with its sums, and beside it either the column of the
 * chosen sale or an overview of the list. The open sale, the list and the dialogs are separate
 * hooks that feed each other: the list can refresh the open sale, and the dialogs get both the
 * sale and a silent reload. Because each hook takes the results of those above it, their order
 * matters. Filters and page number belong to the list, so paging by key and by button both go
 * through its ask.
 */
import '../../assets/styles/office.css'
import '../../assets/styles/sales.css'
import { Ellipsis } from 'lucide-react'
import { useRef, useState } from 'react'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { type MenuItem, PopupMenu } from '../shell/kit/choices/PopupMenu'
import { moneyText } from '../shell/kit/fields/money-text'
import { Pagination } from '../shell/kit/lists/Pagination'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { Notice } from '../shell/kit/notices/Notice'
import { notify } from '../shell/kit/notices/notify'
import { isManagement, isOwnerOrAdmin } from '../shell/layout/access'
import { useShell } from '../shell/layout/shell'
import { restoreFocus } from '../shell/words/focus'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { BackdatedSaleDialog } from './actions/backdated/BackdatedSaleDialog'
import { useSalesSheets } from './actions/sheets/use-sales-sheets'
import { SaleColumn } from './detail/SaleColumn'
import { SaleDetailPanel } from './detail/SaleDetailPanel'
import { useOpenSale } from './detail/use-open-sale'
import { useSaleDialogs } from './detail/use-sale-dialogs'
import { useSaleSteps } from './detail/use-sale-steps'
import { SalesOverview } from './list/SalesOverview'
import { SalesTable } from './list/SalesTable'
import { SalesTools } from './list/SalesTools'
import { nothingFound, scopeInForce } from './list/scope'
import { useSalesList } from './list/use-sales-list'
import { useLinkedDay, useSaleLink } from './use-sale-link'

/** Every sale that there was: found again, looked at, put right. */
export function SalesScreen() {
  const { operator, deviceRole, managedTerminal } = useShell('operator', 'deviceRole', 'managedTerminal')
  // Two grades of right: an owner or administrator at a register that is not the Host has the
  // first and not the second.
  const isAdministrator = isOwnerOrAdmin(operator)
  const isHostAdministrator = isAdministrator && deviceRole.isHost
  const search = useRef<HTMLInputElement>(null)
  const [backdated, addBackdated] = useState(false)
  // A ref, since useOpenSale is called before the dialogs exist: its callback reads the value when
  // it is called, not the one of this render.
  const occupied = useRef(false)

  const sale = useOpenSale(() => occupied.current)
  // The open sale is refreshed only if its details are already there. A failed refresh is
  // swallowed, so it leaves no unhandled rejection behind.
  const list = useSalesList(() => {
    if (sale.open?.details) sale.refresh(sale.open.id).catch(() => {})
  }, useLinkedDay())
  const reload = () => list.load({ silent: true })
  // The third argument puts focus back on the selected row, or on the search field when no row is
  // selected.
  const dialogs = useSaleDialogs(sale, reload, () =>
    restoreFocus(document.querySelector<HTMLElement>('.rows.sales [aria-selected]') ?? search.current),
  )
  // Written in each render, once the kind of dialog is known; without it the callback above would
  // go on answering false.
  occupied.current = !!dialogs.kind

  const { page, filters } = list
  // The answer of the page wins, even when it is false. The operator's role decides just while the
  // page gives none.
  const showsProfit = page?.canViewProfit ?? isManagement(operator)
  useSaleLink(known => sale.choose(known, 'items'))
  const steps = useSaleSteps(sale, dialogs, isHostAdministrator)
  // Reaches SaleColumn alone, so while there are no steps it holds no button.
  const corner = useRef<HTMLButtonElement>(null)
  // Before the first answer there is one page. Inside go, page is the number asked for and hides
  // the loaded page of the same name.
  const pages = { page: filters.page, pages: page?.pages ?? 1, go: (page: number) => list.ask({ page }) }
  useListKeys({ search, next: corner, turn: pages, onClear: sale.close })
  // For another page, or a sale that left the list: else the next key behind a dialog belongs to the sale again.
  useSearchFocus([page?.page, page?.rows.some(({ id }) => id === sale.open?.id)], search)
  // Stands in for the money sums while there is no page: the loading word during a request, a dash
  // after a failed one. With a page, the old sums stay during a reload.
  const waiting = list.loading ? 'Carregando…' : '—'

  const sheets = useSalesSheets(filters, page?.range, reload, isAdministrator)
  // The last entry loads without the silent flag, unlike reload, which follows a finished action.
  const tools: MenuItem[] = [
    ...sheets,
    ...(isAdministrator ? [{ label: 'Venda retroativa', onPress: () => addBackdated(true) }] : []),
    { label: 'Atualizar vendas', onPress: () => list.load() },
  ]
  // The failure takes the place of the table only with no page and no request running, so a failed
  // reload leaves the rows standing. The page number is capped too: page 5 of a list that shrank
  // to 3 shows as 3.
  return (
    <main className="split office with-sum">
      <div className="work listing sales-list">
        <SalesTools
          list={list}
          field={search}
          isAdministrator={isAdministrator}
          isHostAdministrator={isHostAdministrator}
        >
          <PopupMenu icon={Ellipsis} label="Importar, exportar e atualizar" items={tools} />
        </SalesTools>
        <Notice>{page?.consistencyMessage}</Notice>
        {!page && !list.loading ? (
          <RequestFailed error={list.error} onRetry={() => list.load()} />
        ) : (
          <SalesTable
            rows={page?.rows}
            loading={list.loading}
            chosen={sale.open?.id}
            onChoose={sale.choose}
            onOpen={() => sale.show('items')}
            severalRegisters={isAdministrator}
            showsProfit={showsProfit}
            nothing={nothingFound(scopeInForce(page, filters.scope), page, managedTerminal)}
          />
        )}
        <footer className="foot">
          <dl aria-busy={list.loading || undefined}>
            <Sum name="Total no filtro">{page?.summary.count ?? '—'}</Sum>
            <Sum name="Total vendido">{page ? moneyText(page.summary.sold) : waiting}</Sum>
            <Sum name="Recebido">{page ? moneyText(page.summary.received) : waiting}</Sum>
            <Sum name="A receber">{page ? moneyText(page.summary.pending) : waiting}</Sum>
          </dl>
          <Pagination
            page={Math.min(filters.page, page?.pages ?? 1)}
            pages={page?.pages ?? 1}
            total={page?.total ?? 0}
            pageSize={filters.pageSize}
            loading={list.loading && !page}
            onPage={page => list.ask({ page })}
          />
        </footer>
      </div>
      {steps ? (
        <SaleColumn state={sale} steps={steps} corner={corner} />
      ) : (
        <>
          <SalesOverview
            list={list}
            isAdministrator={isAdministrator}
            isHostAdministrator={isHostAdministrator}
            showsProfit={showsProfit}
          />
          <NextStep shortcut="Ctrl+Enter" hint="Escolha uma venda na lista" disabled>
            Ver detalhes
          </NextStep>
        </>
      )}
      {sale.open?.tab && <SaleDetailPanel state={sale} dialogs={dialogs} isHostAdministrator={isHostAdministrator} />}
      {dialogs.dialog}
      {steps?.dialog}
      {backdated && (
        <BackdatedSaleDialog
          onClose={() => addBackdated(false)}
          onDone={message => {
            // Closed first, then told, then reloaded, so that the list and its sums can take in
            // the new sale.
            addBackdated(false)
            if (message) notify(message)
            reload()
          }}
        />
      )}
    </main>
  )
}

/**
 * The div keeps a name and its value together, which HTML allows inside a dl.
 */
const Sum = ({ name, children }: { name: string; children: React.ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children}</dd>
  </div>
)
