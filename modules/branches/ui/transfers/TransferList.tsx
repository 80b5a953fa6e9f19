/*
 * Draws the list of transfers between the companies: a search field and a status filter above, the
 * table in the middle, the foot below. It keeps no state of its own. Query, rows and loading come
 * with `list`, and every change of search or filter goes back through `list.ask`. Which transfer
 * is current comes from `screen`, so resting on a row asks `screen` to open it, while opening a
 * row calls `onWiden`.
 */
import type { RefObject } from 'react'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import type { PagedList } from '../../../../ui/shell/use-paged-list'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { ListedTransfer } from '../../main/transfers/standing'
import { ListFoot } from '../frame/ListFoot'
import { PartsMenu } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'
import { shortCode, statusWords } from './words'

/**
 * The query the list starts with. Its shape also serves as the type of every later query, so a new
 * filter has to be added here first.
 */
export const everything = { status: 'all', search: '', page: 1, pageSize: 40 }

/**
 * The paged list with its `query` and `ask` tied to the filters above; `ask` takes only the fields
 * that change, such as `{ status: 'draft' }`.
 */
type Listed = Omit<PagedList<ListedTransfer>, 'ask'> & {
  query: typeof everything
  ask(change: Partial<typeof everything>): void
}

/** What this company has to do itself comes first to the eye. */
const isNext = ({ status, source, destination }: ListedTransfer, own: string) =>
  status === 'transit' ? destination === own : ['draft', 'requested'].includes(status) && source === own

/**
 * Built for one company, because the same transfer looks different from each end.
 */
const columnsOf = (own: string): Column<ListedTransfer>[] => [
  {
    key: 'status',
    label: 'Situação',
    like: 'Aguardando saída',
    // With own company A, a transfer in transit to A gets the warning tag, while one in transit
    // from A to B shows plain words, since B has to act. 'attention' is nobody's next step and is
    // marked by its class instead.
    cell: transfer =>
      isNext(transfer, own) ? (
        <Tag type="warning">{statusWords[transfer.status]}</Tag>
      ) : (
        <span className={transfer.status === 'attention' ? 'loss' : undefined}>{statusWords[transfer.status]}</span>
      ),
  },
  {
    key: 'way',
    label: 'De onde, para onde',
    like: 'Uma loja → outra loja',
    // An empty note falls back to the short code, so the second line is never blank.
    cell: ({ id, sourceName, destinationName, note }) => (
      <span className="two">
        <span>
          {sourceName} → {destinationName}
        </span>
        <small className="quiet">{note || `Remessa ${shortCode(id)}`}</small>
      </span>
    ),
  },
  { key: 'lines', label: 'Produtos', number: true, cell: ({ lineCount }) => lineCount },
  {
    key: 'at',
    label: 'Criada',
    number: true,
    cell: ({ createdAt }) => <span className="quiet">{formatDateTimeShort(createdAt)}</span>,
  },
]

export function TransferList({
  screen,
  list,
  search,
  onWiden,
}: {
  screen: Branches
  list: Listed
  search: RefObject<HTMLInputElement | null>
  onWiden(): void
}) {
  const { own, transfer, opening, openTransfer } = screen
  const { query, ask, rows, total, loading } = list
  // The transfer being opened counts before the one already loaded, so the mark moves at once and
  // resting on the same row doesn't ask for it again.
  const current = opening || transfer?.detail.id
  return (
    <div className="work listing">
      <header className="tools">
        <ListSearch
          field={search}
          label="Pesquisar remessa ou produto"
          placeholder="Código, produto ou observação"
          value={query.search}
          answered={!loading}
          onGo={list.load}
          onChange={text => ask({ search: text })}
        />
        <select
          className="input"
          aria-label="Situação"
          value={query.status}
          onChange={event => ask({ status: event.target.value })}
        >
          <option value="all">Todas as situações</option>
          {Object.entries(statusWords)
            .filter(([status]) => status !== 'attention')
            .map(([status, words]) => (
              <option key={status} value={status}>
                {words}
              </option>
            ))}
        </select>
        <PartsMenu screen={screen} />
      </header>
      {!rows && list.error ? (
        <RequestFailed error={list.error} onRetry={list.load} />
      ) : (
        <div className="rows fixed branch-transfers" aria-busy={loading || undefined}>
          <Table
            columns={columnsOf(own)}
            rows={rows}
            rowKey={({ id }) => id}
            current={current}
            onOpen={onWiden}
            onRest={({ id }) => current === id || openTransfer(id)}
            empty={<EmptyState title="Nenhuma remessa para esses filtros." text="" />}
          />
        </div>
      )}
      <ListFoot list={list} name="movimentação(ões)" total={rows && total} loading={loading && !rows} />
    </div>
  )
}
