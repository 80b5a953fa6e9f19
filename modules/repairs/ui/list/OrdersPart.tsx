import { ChartNoAxesColumn, Plus, RefreshCw } from 'lucide-react'
import { useRef } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { ChosenOrder } from '../chosen/ChosenOrder'
import type { OrderActions } from '../use-order-actions'
import { statusChoices } from '../words'
import { OrdersTable } from './OrdersTable'
import { ShopFigures } from './ShopFigures'
import type { Orders } from './use-orders'

/** Every device that was left here; beside the list the chosen one, with its next step. */
export function OrdersPart({
  orders,
  actions,
  onOpen,
  onReports,
}: {
  orders: Orders
  actions: OrderActions
  /** Without an id a new order. */
  onOpen(id?: number): void
  onReports(): void
}) {
  const { query, ask, found, chosen, choose, refresh } = orders
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ search, next: corner, onClear: () => choose(undefined) })
  useSearchFocus([found, chosen], search)
  const startNew = () => onOpen()
  return (
    <>
      <div className="work listing">
        <ShopFigures of={found?.figures} />
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar ordem de serviço"
            placeholder="Buscar por OS, cliente, telefone, IMEI, aparelho ou defeito"
            value={query.query}
            onChange={query => ask({ query })}
            answered={orders.answered}
          />
          <select
            className="input"
            aria-label="Status"
            value={query.status}
            onChange={event => ask({ status: event.target.value })}
          >
            <option value="all">Todas</option>
            {statusChoices.map(([status, label]) => (
              <option key={status} value={status}>
                {label}
              </option>
            ))}
          </select>
          <small className="quiet" role="status" data-extra>
            {found ? `${found.rows.length} ordem(ns)` : ''}
          </small>
          {chosen && (
            <Button icon={Plus} aria-label="Nova OS" onClick={startNew}>
              <span data-extra>Nova OS</span>
            </Button>
          )}
          <IconButton icon={ChartNoAxesColumn} label="Relatórios" onClick={onReports} />
          <IconButton icon={RefreshCw} label="Atualizar" busy={orders.busy} onClick={refresh} />
        </header>
        {!found && orders.error ? (
          <RequestFailed error={orders.error} onRetry={refresh} />
        ) : (
          <OrdersTable orders={orders} onOpen={({ id }) => onOpen(id)} onNew={startNew} />
        )}
      </div>
      {chosen ? (
        <ChosenOrder order={chosen} actions={actions} corner={corner} onOpen={() => onOpen(chosen.id)} />
      ) : (
        <>
          <section className="aside" aria-label="Assistência técnica">
            <Head
              above="ASSISTÊNCIA TÉCNICA PROFISSIONAL"
              title="Ordens de serviço"
              below="Do recebimento do aparelho à entrega, com defeito, checklist, diagnóstico, peças, garantia e cobrança integrada."
            />
          </section>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={startNew}>
            Nova OS
          </NextStep>
        </>
      )}
    </>
  )
}
