import { useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { ListedTransfer } from '../../main/transfers/standing'
import { PartsMenu, Resting } from '../frame/Parts'
import { type Branches, useNews } from '../frame/use-branches'
import { TransferColumn } from './TransferColumn'
import { TransferLines } from './TransferLines'
import { shortCode, statusWords } from './words'

const everything = { status: 'all', search: '', page: 1, pageSize: 40 }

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
  const { own, transfer, opening, openTransfer } = screen
  const list = usePagedList(everything, query => rendererApi.invoke('branches:history', query), { typingPauseMs: 220 })
  const { query, ask, rows, total, pages, loading } = list
  useNews(screen, list.load)
  // Thirty lines that somebody checks one by one need the whole width.
  const [wide, widen] = useState(false)
  const current = opening || transfer?.detail.id
  const close = () => {
    widen(false)
    screen.closeTransfer()
  }
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    turn: { page: query.page, pages, go: page => ask({ page }) },
    onClear: wide ? () => widen(false) : transfer && close,
  })
  useSearchFocus([rows, transfer], search)
  return (
    <>
      {wide && transfer ? (
        <div className="work listing">
          <header className="tools">
            <h2>{transfer.detail.lines.length} produto(s) da remessa</h2>
          </header>
          <div className="rows">
            <TransferLines screen={screen} transfer={transfer} />
          </div>
        </div>
      ) : (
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
                onOpen={() => widen(true)}
                onRest={({ id }) => current === id || openTransfer(id)}
                empty={<EmptyState title="Nenhuma remessa para esses filtros." text="" />}
              />
            </div>
          )}
          <footer className="foot">
            <dl>
              <div>
                <dt>movimentação(ões)</dt>
                <dd>{rows ? total : '—'}</dd>
              </div>
            </dl>
            <Pagination
              page={query.page}
              pages={pages}
              total={total}
              pageSize={query.pageSize}
              loading={loading && !rows}
              onPage={page => ask({ page })}
            />
          </footer>
        </div>
      )}
      {transfer ? (
        <TransferColumn
          key={transfer.detail.id}
          screen={screen}
          transfer={transfer}
          corner={corner}
          wide={wide}
          onWiden={widen}
          onClose={close}
        />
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
