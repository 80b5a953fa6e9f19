import '../../../../assets/styles/office.css'
import { Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { ListedOrder } from '../../main/workshop/orders/list'
import { Board } from './Board'
import { ChosenOrder } from './ChosenOrder'
import { OrderEditor } from './editor/OrderEditor'
import { OverOrders } from './OverOrders'
import { useOrders } from './use-orders'

type Opened = { order?: ListedOrder }

/** Every car in the workshop, from check-in to delivery, and below them those that have left it. */
export function AutoPartsWorkOrdersPanel() {
  const orders = useOrders()
  const { query, ask, found, chosen, choose, refresh, busy } = orders
  const [opened, open] = useState<Opened>()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    onClear: () => choose(undefined),
    turn: { page: query.page, pages: found?.over.pages ?? 1, go: page => ask({ page }) },
  })
  useSearchFocus([found, chosen, opened], search)
  const begin = () => open({})
  const edit = (order: ListedOrder) => open({ order })
  const hidden = found ? found.board.total - found.board.rows.length : 0
  return (
    <main className="split office">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar ordem de serviço"
            placeholder="OS, cliente, placa, veículo ou defeito"
            value={query.query}
            onChange={query => ask({ query })}
            answered={orders.answered}
          />
          <small className="quiet" role="status">
            {found ? `${found.board.total + found.over.total} ordem(ns)` : ''}
          </small>
          {chosen && (
            <Button icon={Plus} aria-label="Nova ordem de serviço" onClick={begin}>
              <span data-extra>Nova ordem</span>
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={busy} onClick={refresh} />
        </header>
        {!found && orders.error ? (
          <RequestFailed error={orders.error} onRetry={refresh} />
        ) : (
          <>
            <Board found={found?.board} busy={busy} chosen={chosen?.id} onChoose={choose} onOpen={edit} />
            {hidden > 0 && (
              <small className="quiet">Mais {hidden} ordem(ns) na oficina: busque pela placa ou pelo cliente.</small>
            )}
            <OverOrders orders={orders} onOpen={edit} />
          </>
        )}
      </div>
      {chosen ? (
        <ChosenOrder key={chosen.id} order={chosen} corner={corner} onOpen={() => edit(chosen)} />
      ) : (
        <>
          <section className="aside" aria-label="Oficina">
            <Head title="Ordem de serviço do check-in à entrega" />
          </section>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={begin}>
            Nova ordem de serviço
          </NextStep>
        </>
      )}
      {opened && (
        <OrderEditor
          order={opened.order}
          onSaved={order => {
            notify('Ordem de serviço salva.')
            choose(order)
            open(undefined)
            refresh()
          }}
          onClose={() => open(undefined)}
        />
      )}
    </main>
  )
}
