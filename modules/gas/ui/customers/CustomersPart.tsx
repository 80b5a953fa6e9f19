import { History, Pencil, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { formatPhone } from '../../../../ui/shell/words/formats'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { usePartKeys } from '../frame/keys'
import { Resting } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'
import { addressOf } from '../orders/order'
import { CustomersTable } from './CustomersTable'
import { CustomersTools } from './CustomersTools'
import { addressBookOf, newCustomer, reachedAt } from './customer'
import { LastOrders, LastSales } from './History'
import { useDeliveryCustomers } from './use-delivery-customers'
import { useHistory } from './use-history'

/** Whom to call: who has bought nothing for longest, and what they usually take. */
export function CustomersPart({ screen }: { screen: Deliveries }) {
  const { found: overview, initialCustomer, newOrder } = screen
  const customers = useDeliveryCustomers(textOf(initialCustomer?.name))
  const { query, ask, found, rows, loading, error } = customers
  const [chosen, choose] = useState<Fields | undefined>(initialCustomer)
  const customer = rows?.find(({ id }) => id === idOf(chosen?.id)) ?? chosen
  const history = useHistory(idOf(customer?.id), found)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  usePartKeys(screen, {
    search,
    next: corner,
    turn: { page: query.page, pages: customers.pages, go: page => ask({ page }) },
    onClear: chosen && (() => choose(undefined)),
  })
  useSearchFocus([rows, customer], search)
  // Orders that are made, finished or called off here change who is due.
  const { counts } = overview ?? {}
  const standing = JSON.stringify(counts)
  const known = useRef(standing)
  const { load } = customers
  useEffect(() => {
    if (known.current !== standing) load()
    known.current = standing
  }, [standing, load])

  const edit = (record: Fields) =>
    screen.openLayer({
      kind: 'customer',
      customer: record,
      onSaved(saved) {
        ask({ search: textOf(saved.name) })
        choose(saved)
      },
    })
  const canEdit = overview?.canCustomers === true
  const sought = found && !found.total && !loading ? query.search : ''

  return (
    <>
      <div className="work listing">
        <CustomersTools
          screen={screen}
          customers={customers}
          field={search}
          onSearch={() => choose(undefined)}
          onNew={canEdit ? () => edit(newCustomer(sought)) : undefined}
        />
        {!rows && error ? (
          <RequestFailed error={error} onRetry={load} />
        ) : (
          <CustomersTable customers={customers} chosen={idOf(customer?.id)} onChoose={choose} />
        )}
        <footer className="foot">
          <dl>
            <div>
              <dt>{found ? 'cliente(s) encontrados' : 'Consultando histórico…'}</dt>
              <dd>{found?.total ?? '—'}</dd>
            </div>
          </dl>
          <Pagination
            page={query.page}
            pages={customers.pages}
            total={customers.total}
            pageSize={query.pageSize}
            loading={loading && !found}
            onPage={page => ask({ page })}
          />
        </footer>
      </div>
      {customer ? (
        <section className="aside" aria-label="Cliente escolhido">
          <Head
            above={[formatPhone(reachedAt(customer)), textOf(customer.neighborhood)].filter(Boolean).join(' • ')}
            title={textOf(customer.name)}
            below={addressOf(customer)}
          >
            <span className="tools">
              {canEdit && (
                <IconButton
                  icon={Pencil}
                  label="Editar"
                  onClick={() =>
                    edit({ ...addressBookOf(customer), id: customer.id, reminder_days: customer.reminder_days })
                  }
                />
              )}
              <IconButton icon={X} label="Fechar cliente" onClick={() => choose(undefined)} />
            </span>
          </Head>
          <LastOrders of={history} />
          <LastSales of={history} />
        </section>
      ) : (
        <Resting
          screen={screen}
          title="Clientes e recompra"
          below="Encontre quem está há mais tempo sem comprar e abra um novo pedido sem sair do caixa."
        >
          <div className="menu">
            <MenuEntry
              icon={History}
              aria-pressed={query.segment === 'due'}
              small="Alerta padrão: 30 dias. Ajuste o prazo no cadastro de cada cliente. Pedidos em andamento ficam fora do alerta."
              onClick={() => ask({ segment: query.segment === 'due' ? 'all' : 'due' })}
            >
              {found?.summary.due ?? '—'} clientes no prazo de recompra
            </MenuEntry>
          </div>
          <p className="remark">
            Compras concluídas no caixa ou entregas confirmadas; cancelamentos e estornos não contam.
          </p>
        </Resting>
      )}
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={screen.busy !== ''}
        hint={customer && `para ${textOf(customer.name)}`}
        onClick={() => newOrder(customer)}
      >
        Novo pedido
      </NextStep>
    </>
  )
}
