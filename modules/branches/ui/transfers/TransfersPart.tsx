import { useRef, useState } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { useRequest } from '../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../ui/shell/use-debounced-value'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { ListedTransfer } from '../../main/transfers/standing'
import { PartsMenu, Resting } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'
import { TransferColumn } from './TransferColumn'
import { shortCode, statusWords } from './words'

const everything = { status: 'all', search: '', page: 1 }
const pageSize = 40

const columnsOf = (own: string): Column<ListedTransfer>[] => [
  {
    key: 'status',
    label: 'Situação',
    like: 'Aguardando saída',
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
    cell: ({ id, sourceName, destinationName, note, status }) => (
      <span className="two">
        <span>
          {sourceName} → {destinationName}
        </span>
        <small className="quiet">{status === 'attention' || note ? note : `Remessa ${shortCode(id)}`}</small>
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

/** What this company has to do itself comes first to the eye. */
const isNext = ({ status, source, destination }: ListedTransfer, own: string) =>
  status === 'transit' ? destination === own : ['draft', 'requested'].includes(status) && source === own

/** All goods that went between the companies; beside them one transfer with its next step. */
export function TransfersPart({ screen }: { screen: Branches }) {
  const { own, transfer, openTransfer, closeTransfer } = screen
  const [query, setQuery] = useState(everything)
  const ask = (change: Partial<typeof everything>) => setQuery({ ...query, page: 1, ...change })
  const history = useRequest('branches:history', useDebouncedValue(query, query.search ? 220 : 0))
  // Each step of a transfer reads the overview anew.
  const known = useRef(screen.found)
  if (known.current !== screen.found) {
    known.current = screen.found
    queueMicrotask(history.reload)
  }
  const { data } = history
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const pages = Math.max(1, Math.ceil((data?.total ?? 0) / pageSize))
  useListKeys({
    search,
    next: corner,
    turn: { page: query.page, pages, go: page => ask({ page }) },
    onClear: transfer && closeTransfer,
  })
  useSearchFocus([data, transfer], search)
  return (
    <>
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Pesquisar remessa ou produto"
            placeholder="Código, produto ou observação"
            value={query.search}
            answered={!history.busy}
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
        {!data && history.error ? (
          <RequestFailed error={history.error} onRetry={history.reload} />
        ) : (
          <div className="rows fixed branch-transfers" aria-busy={history.busy || undefined}>
            <Table
              columns={columnsOf(own)}
              rows={data?.rows}
              rowKey={({ id }) => id}
              current={transfer?.detail.id}
              onRest={({ id }) => transfer?.detail.id === id || openTransfer(id)}
              empty={<EmptyState title="Nenhuma remessa para esses filtros." text="" />}
            />
          </div>
        )}
        <footer className="foot">
          <dl>
            <div>
              <dt>movimentação(ões)</dt>
              <dd>{data?.total ?? '—'}</dd>
            </div>
          </dl>
          <Pagination
            page={query.page}
            pages={pages}
            total={data?.total ?? 0}
            pageSize={pageSize}
            loading={history.busy && !data}
            onPage={page => ask({ page })}
          />
        </footer>
      </div>
      {transfer ? (
        <TransferColumn key={transfer.detail.id} screen={screen} transfer={transfer} corner={corner} />
      ) : (
        <>
          <Resting screen={screen} />
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => screen.show('stock')}>
            Nova transferência
          </NextStep>
        </>
      )}
    </>
  )
}
