/*
 * Shows receivables as a filtered, paged list with ticks, and passes what is ticked up to the
 * screen around it. The ledger hook supplies the list, the ticks, the actions and the dialogs;
 * every change of search, status or page goes through the list's ask, and the fields show what the
 * filters then hold. The ticked entries travel up together with the function that acts on them, so
 * a corner outside the panel can offer the same steps as the menu inside it.
 */
import '../../../assets/styles/office.css'
import '../ledger/ledger.css'
import { Ellipsis } from 'lucide-react'
import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import type { LedgerEntry } from '../../../common/finance/ledger'
import { currency } from '../../../common/money'
import { Button } from '../../shell/kit/buttons/Button'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { Options } from '../../shell/kit/fields/ChoiceField'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { type LedgerAction, refusalOf } from '../ledger/actions'
import { balanceOfAll } from '../ledger/entry'
import { type LedgerFilters, type StatusChoices, useLedgerFilters } from '../ledger/list/filters'
import { LedgerTable } from '../ledger/list/LedgerTable'
import { PartyFilter } from '../ledger/list/LedgerTools'
import { useLedger } from '../ledger/use-ledger'
import { useLedgerRights } from '../ledger/use-ledger-rights'

/** What is ticked, for the corner of the page around the panel. */
export type MarkedReceivables = {
  entries: readonly LedgerEntry[]
  act(action: LedgerAction, entries: readonly LedgerEntry[]): void
}

type ReceivablesProps = {
  /** 0: everybody's. */
  customerId: number
  /** Installments of store credit, too. */
  allAccounts?: boolean
  /** Undefined while nothing is ticked. */
  onMarked(marked: MarkedReceivables | undefined): void
}

/**
 * The first value is the one the filter carries, the second what is read. The empty value stands
 * for no status at all, so "Todas" also brings the cancelled ones.
 */
const statuses: StatusChoices = [
  ['open', 'Em aberto'],
  ['partial', 'Parciais'],
  ['overdue', 'Vencidas'],
  ['paid', 'Quitadas'],
  ['cancelled', 'Canceladas'],
  ['', 'Todas'],
]

/**
 * The menu keeps this order. Whether an action appears depends on the operator's rights, whether
 * it can be pressed depends on what is ticked.
 */
const bulkActions: readonly [LedgerAction, string][] = [
  ['edit', 'Editar selecionadas'],
  ['cancel', 'Cancelar selecionadas'],
  ['reactivate', 'Reativar selecionadas'],
  ['delete', 'Excluir canceladas'],
]

/** The receivables of a customer, or of all, below the lists of another screen. */
export function CustomerReceivablesPanel({ customerId, allAccounts = false, onMarked }: ReceivablesProps) {
  // Starts with what is still open; paid and cancelled accounts appear once another status is
  // chosen.
  const filters = useLedgerFilters({ status: 'open' })
  // Without allAccounts the scope asks for standalone accounts only, because the screen above
  // already lists the installments of store credit and they would be seen twice.
  const ledger = useLedger('receivable', filters, { scope: { customerId, standalone: !allAccounts } })
  const { list, marked, act } = ledger
  const { entries } = marked
  const may = useLedgerRights()
  const tell = onMarked
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is ticked is what changes.
  useEffect(() => {
    // Runs when the ticked entries change, not at each render: telling sets state in the parent,
    // which renders this panel again, so depending on a function that is new each time could go
    // round without end. An empty selection is told as undefined, as the prop promises.
    tell(entries.length ? { entries, act } : undefined)
    // When the panel goes away, the parent lets go of the entries too; otherwise its corner would
    // still offer steps for a list that is closed.
    return () => tell(undefined)
  }, [entries])

  // A right that is missing takes a bulk action out of the menu, while a refusal for the ticked
  // entries only greys it out. The ledger's own tools follow last.
  const tools: MenuItem[] = [
    {
      label: `Selecionar todas do filtro (${list.found?.total ?? 0}) • todas as páginas`,
      disabled: ledger.busy,
      // Reaches beyond the page in sight, which is why the label gives the total of the filter,
      // and 0 before the first answer.
      onPress: () => marked.markAll(),
    },
    { label: 'Limpar', disabled: !entries.length, onPress: () => marked.mark([]) },
    ...bulkActions
      .filter(([action]) => may(action))
      .map(([action, label]) => ({
        label,
        disabled: !entries.length || !!refusalOf(action, entries),
        // Gets all the ticked entries at once, the same ones that refusalOf was asked about.
        onPress: () => act(action, entries),
      })),
    ...ledger.tools,
  ]
  // Pages count from 1: "Anterior" stops at 1 and "Próxima" at the last, and with a single page
  // neither is drawn.
  const { page, pages, ask } = list
  return (
    <section className="receivables">
      {allAccounts ? (
        <Head
          title="Contas, fiados e carnês"
          below="Todas as dívidas deste cliente, com histórico, parcelas e recebimentos parciais."
        />
      ) : (
        <p className="quiet">
          Dívidas do Financeiro e de planilhas, vinculadas ao cliente. Parcelas de fiado e carnê já exibidas acima não
          são repetidas.
        </p>
      )}
      <div className="tools">
        <SearchInput
          label="Buscar contas importadas"
          placeholder="Cliente, descrição ou documento"
          value={filters.filters.search}
          onChange={search => ask({ search })}
        />
        {ledger.party && !customerId && (
          <fieldset className="tabs" aria-label="Filtros">
            <PartyFilter name={ledger.party.name} leave={ledger.leaveParty} />
          </fieldset>
        )}
        <select
          className="input"
          aria-label="Situação das contas importadas"
          value={filters.filters.status}
          onChange={event => ask({ status: event.target.value as LedgerFilters['status'] })}
        >
          <Options of={statuses} />
        </select>
        <PopupMenu icon={Ellipsis} label="Ações nas selecionadas" items={tools} />
      </div>
      {list.error ? (
        <RequestFailed error={list.error} onRetry={list.reload} />
      ) : (
        <LedgerTable
          list={list}
          marked={marked}
          alone={customerId > 0}
          onOpen={({ id }) => ledger.show({ kind: 'detail', id })}
          empty={<p className="quiet">Nenhuma conta neste filtro.</p>}
        />
      )}
      <div className="pages">
        {entries.length > 0 && (
          <span>
            {entries.length} selecionada(s) · saldo {currency(balanceOfAll(entries))}
          </span>
        )}
        {pages > 1 && (
          <>
            <Button disabled={page === 1} onClick={() => ask({ page: page - 1 })}>
              Anterior
            </Button>
            Página {page} de {pages}
            <Button disabled={page === pages} onClick={() => ask({ page: page + 1 })}>
              Próxima
            </Button>
          </>
        )}
      </div>
      {/* The dialog around the panel has an arrangement of its own. */}
      {createPortal(ledger.dialog, document.getElementById('root') ?? document.body)}
    </section>
  )
}
