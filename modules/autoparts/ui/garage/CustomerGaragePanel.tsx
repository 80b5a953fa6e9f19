import '../../../../assets/styles/office.css'
import { CarFront, Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { Link } from 'react-router'
import type { Page } from '../../../../main/frame/paging'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { plateText } from '../../common/plate'
import type { ListedCustomerVehicle } from '../../main/records'
import { useListed } from '../workshop/use-listed'
import { CarEditor } from './CarEditor'
import { ChosenCar } from './ChosenCar'
import { carName, carYears, kilometers } from './words'

const columns: Column<ListedCustomerVehicle>[] = [
  { key: 'plate', label: 'Placa', like: 'ABC-1D23', cell: ({ plate }) => plateText(plate) || 'SEM PLACA' },
  {
    key: 'car',
    label: 'Veículo',
    like: 'Montadora • Modelo',
    cell: ({ make, model, version }) => carName({ make, model, version }) || 'Veículo sem descrição',
  },
  { key: 'years', label: 'Ano / modelo', cell: carYears },
  { key: 'customer', label: 'Cliente', like: 'O nome de um cliente', cell: ({ customer_name }) => customer_name },
  { key: 'mileage', label: 'Quilometragem', number: true, cell: ({ mileage }) => kilometers(mileage) },
]

const first = { query: '', page: 1, pageSize: 20 }
const request = (query: typeof first) =>
  rendererApi.invoke('autoparts:customer-vehicles:list', query) as Promise<Page<ListedCustomerVehicle>>
const rowsOf = ({ rows }: Page<ListedCustomerVehicle>) => rows

/** All cars that customers have, and the one that somebody asks about. */
export function CustomerGaragePanel() {
  const cars = useListed(first, request, rowsOf)
  const { query, ask, found, chosen, choose, refresh, busy } = cars
  const [edited, edit] = useState<{ car?: ListedCustomerVehicle }>()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    onClear: () => choose(undefined),
    turn: { page: query.page, pages: found?.pages ?? 1, go: page => ask({ page }) },
  })
  useSearchFocus([found, chosen, edited], search)
  const add = () => edit({})
  return (
    <main className="split office">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar veículo"
            placeholder="Placa, cliente, montadora, modelo, Renavam ou chassi"
            value={query.query}
            onChange={query => ask({ query })}
            answered={cars.answered}
          />
          <small className="quiet" role="status">
            {found ? `${found.total} veículo(s) salvo(s)` : ''}
          </small>
          {chosen && (
            <Button icon={Plus} onClick={add}>
              Adicionar veículo
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={busy} onClick={refresh} />
        </header>
        {!found && cars.error ? (
          <RequestFailed error={cars.error} onRetry={refresh} />
        ) : (
          <div className="rows fixed parts-cars" aria-busy={busy || undefined}>
            <Table
              columns={columns}
              rows={found?.rows}
              rowKey={({ id }) => id}
              current={chosen?.id}
              onRest={car => choose(car)}
              onOpen={car => edit({ car })}
              empty={
                <EmptyState
                  icon={CarFront}
                  title="Nenhum veículo encontrado"
                  text="Procure por outra placa, ou adicione o veículo ao seu dono."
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
        <ChosenCar car={chosen} corner={corner} onEdit={() => edit({ car: chosen })} />
      ) : (
        <>
          <section className="aside" aria-label="Clientes e veículos">
            <Head
              title="Garagem completa de cada cliente"
              below="Placa, Renavam, chassi, motor, quilometragem e histórico evitam a venda de peça incompatível."
            />
            <Link className="btn" to="/clientes">
              Cadastro de clientes
            </Link>
          </section>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={add}>
            Adicionar veículo
          </NextStep>
        </>
      )}
      {edited && (
        <CarEditor
          car={edited.car}
          onSaved={() => {
            notify('Veículo salvo no histórico do cliente.')
            edit(undefined)
            refresh()
          }}
          onClose={() => edit(undefined)}
        />
      )}
    </main>
  )
}
