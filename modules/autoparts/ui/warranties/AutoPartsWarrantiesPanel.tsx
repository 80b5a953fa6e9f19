import '../../../../assets/styles/office.css'
import { Plus, RefreshCw, ShieldCheck } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { formatDate } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { ListedWarranty } from '../../main/workshop/warranties/list'
import { ChosenWarranty, vehicleOf } from './ChosenWarranty'
import { useWarranties } from './use-warranties'
import { WarrantyEditor } from './WarrantyEditor'

const columns: Column<ListedWarranty>[] = [
  {
    key: 'product',
    label: 'Protocolo / produto',
    like: 'O nome de uma peça',
    cell: warranty => (
      <span className="two">
        <span>{warranty.protocol}</span>
        <small className="quiet">
          {warranty.product_name} • {warranty.part_number || 'sem código'}
        </small>
      </span>
    ),
  },
  {
    key: 'customer',
    label: 'Cliente / veículo',
    like: 'O nome de um cliente',
    cell: warranty => (
      <span className="two">
        <span>{warranty.customer_name || 'Consumidor'}</span>
        <small className="quiet">{vehicleOf(warranty)}</small>
      </span>
    ),
  },
  { key: 'supplier', label: 'Fornecedor', cell: ({ supplier_name }) => supplier_name || '—' },
  { key: 'status', label: 'Status', cell: ({ status }) => <Tag>{status}</Tag> },
  { key: 'opened', label: 'Abertura', cell: ({ opened_at }) => formatDate(opened_at) },
]

type Opened = { warranty?: ListedWarranty }

/** Parts that came back, from the counter to the supplier and to their solution. */
export function AutoPartsWarrantiesPanel() {
  const warranties = useWarranties()
  const { query, ask, found, chosen, choose, refresh, busy } = warranties
  const [opened, open] = useState<Opened>()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    onClear: () => choose(undefined),
    turn: { page: query.page, pages: found?.pages ?? 1, go: page => ask({ page }) },
  })
  useSearchFocus([found, chosen, opened], search)
  const begin = () => open({})
  return (
    <main className="split office">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar garantia"
            placeholder="Protocolo, produto, cliente ou placa"
            value={query.query}
            onChange={query => ask({ query })}
            answered={warranties.answered}
          />
          <small className="quiet" role="status">
            {found ? `${found.total} processo(s)` : ''}
          </small>
          {chosen && (
            <Button icon={Plus} aria-label="Abrir garantia" onClick={begin}>
              <span data-extra>Abrir garantia</span>
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={busy} onClick={refresh} />
        </header>
        {!found && warranties.error ? (
          <RequestFailed error={warranties.error} onRetry={refresh} />
        ) : (
          <div className="rows fixed parts-warranties" aria-busy={busy || undefined}>
            <Table
              columns={columns}
              rows={found?.rows}
              rowKey={({ id }) => id}
              current={chosen?.id}
              onRest={warranty => choose(warranty)}
              onOpen={warranty => open({ warranty })}
              empty={
                <EmptyState
                  icon={ShieldCheck}
                  title="Nenhum processo encontrado"
                  text="Abra uma garantia quando uma peça voltar."
                />
              }
            />
          </div>
        )}
        <footer className="foot">
          <Pagination
            page={found?.page ?? query.page}
            pages={found?.pages ?? 1}
            total={found?.total ?? 0}
            pageSize={query.pageSize}
            loading={busy}
            onPage={page => ask({ page })}
            onSize={pageSize => ask({ pageSize })}
          />
        </footer>
      </div>
      {chosen ? (
        <ChosenWarranty warranty={chosen} corner={corner} onOpen={() => open({ warranty: chosen })} />
      ) : (
        <>
          <section className="aside" aria-label="Garantias">
            <Head title="Rastreio por protocolo até o fornecedor" />
          </section>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={begin}>
            Abrir garantia
          </NextStep>
        </>
      )}
      {opened && (
        <WarrantyEditor
          warranty={opened.warranty}
          onSaved={warranty => {
            notify('Processo de garantia atualizado.')
            choose(warranty)
            open(undefined)
            refresh()
          }}
          onClose={() => open(undefined)}
        />
      )}
    </main>
  )
}
