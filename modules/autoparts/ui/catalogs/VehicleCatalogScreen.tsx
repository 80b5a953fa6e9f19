/*
 * Lists the vehicles page by page and shows either the chosen one or the makes beside them.
 * Searching, paging and switching the kind go through ask from useVehicles, which also supplies
 * the rows and the chosen vehicle. Resting on a row chooses it, opening it brings up the edit
 * dialog. Downloads are started through the store, whose run tells every screen how far the whole
 * catalog has come. Changes made in the dialogs or by a download come back as a reload through the
 * store, not through a callback to this screen.
 */
import '../../../../assets/styles/office.css'
import '../vehicle/vehicle.css'
import { CarFront, Download, Plus, RefreshCw, Settings2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { PopupMenu } from '../../../../ui/shell/kit/choices/PopupMenu'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { ListedVehicle } from '../../main/records'
import { VehicleTypeSwitch } from '../vehicle/VehicleTypeSwitch'
import { typeOfVehicle, vehicleDetails, vehicleTypeIcon, vehicleTypePlural } from '../vehicle/words'
import { CatalogSetupDialog } from './CatalogSetupDialog'
import { ChosenVehicle } from './ChosenVehicle'
import { downloadAll, downloadModelsOf, useCatalogs, watchDownload } from './store'
import { useVehicles, type Vehicles } from './use-vehicles'
import { VehicleDialog } from './VehicleDialog'

/**
 * Kept outside the component, so the table gets the same array at each render.
 */
const columns: Column<ListedVehicle>[] = [
  {
    key: 'vehicle',
    label: 'Veículo',
    like: 'Montadora e modelo do carro',
    cell: vehicle => (
      <span className="vehicle-line">
        <Icon of={vehicleTypeIcon(typeOfVehicle(vehicle))} />
        <span className="two">
          <span>
            {vehicle.make} {vehicle.model}
          </span>
          <small className="quiet">{vehicleDetails(vehicle)}</small>
        </span>
      </span>
    ),
  },
  {
    key: 'year',
    label: 'Ano',
    like: '2012',
    // The second line appears only for a real span: 2012 with 2015 adds "até 2015", while 2012
    // with 2012 shows the one year.
    cell: ({ year_start, year_end }) => (
      <span className="two">
        <span>{year_start || 'Todos'}</span>
        {year_end > year_start && <small className="quiet">até {year_end}</small>}
      </span>
    ),
  },
  {
    key: 'fitments',
    label: 'Aplicações',
    number: true,
    cell: ({ fitment_count }) => `${fitment_count.toLocaleString('pt-BR')} peça(s)`,
  },
]

/**
 * The aside takes this many makes from the front of the answer, in the order they came; of 25
 * makes, 7 are left out and have to be typed. Pressing a make puts its name into the search, so it
 * narrows the list just as typing does.
 */
const mostMakes = 18

/**
 * One value for both dialogs, so they cannot be open together. Undefined means that none is open,
 * and a vehicle layer without a vehicle means a new one.
 */
type Layer = { kind: 'setup' } | { kind: 'vehicle'; vehicle?: ListedVehicle }

/** Every vehicle that the shop has parts for; beside the list the chosen one. */
export function VehicleCatalogScreen() {
  // The chosen vehicle is looked up by id among the rows of the current page. When a search or
  // another page brings rows without it, the aside falls back to the makes by itself.
  const vehicles = useVehicles()
  // This kind has already been checked against the company's choice: if the query says car but
  // cars are not allowed, it is the first allowed kind. Use it for downloads and new vehicles
  // rather than the kind inside query, which may still hold the refused one.
  const { query, ask, allowed, vehicleType: type, rows, loading, load, chosen, choose } = vehicles
  const [layer, setLayer] = useState<Layer>()
  // Covers just the fetch of makes and models begun on this screen. The whole download has its
  // state in the store and so outlives this component.
  const [busy, setBusy] = useState(false)
  const { run } = useCatalogs()
  const search = useRef<HTMLInputElement>(null)
  // Shared by the corner button of this screen and the one inside ChosenVehicle. Only one of them
  // is rendered at a time, so the ref points to the one that is visible.
  const corner = useRef<HTMLButtonElement>(null)
  // Either kind of download blocks the start of another from the menu or from the corner button,
  // also when the whole download was begun elsewhere.
  const downloads = busy || run?.state === 'running'
  // Taking the layer away unmounts the dialog, so the next one opens with fresh fields and no old
  // error.
  const close = () => setLayer(undefined)
  useListKeys({
    search,
    next: corner,
    // Clearing gives up the choice, which brings the makes and the full download back into the
    // aside.
    onClear: () => choose(undefined),
    turn: { page: query.page, pages: vehicles.pages, go: page => ask({ page }) },
  })
  useSearchFocus([rows, chosen], search)
  // Needs no cleanup: the watch belongs to the store and goes on after this screen is left. A
  // second call returns at once while one is running, and with no download under way it asks a
  // single time and stops.
  useEffect(() => {
    // Somebody may have begun a download before this page was opened.
    watchDownload()
  }, [])

  // downloadModelsOf catches its own failures and reports them as a notice, so the last line is
  // reached in either case and needs no finally. If that function began to throw, the downloads
  // here would stay disabled.
  async function loadModels() {
    setBusy(true)
    await downloadModelsOf(type)
    setBusy(false)
  }

  // The failure view takes the table's place only while there are no rows at all; rows that are
  // already there stay in view. ChosenVehicle is keyed by id, so the busy state of one vehicle
  // does not carry over to the next. While the number of remaining models is unknown, the corner
  // button shows "..." in its place.
  return (
    <main className="split office with-sum vehicles">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar veículo"
            placeholder="Montadora, modelo, versão ou motor"
            value={query.search}
            onChange={search => ask({ search })}
            answered={!loading}
            onGo={load}
          />
          {allowed.length > 1 && (
            <VehicleTypeSwitch value={type} allowed={allowed} onChange={vehicleType => ask({ vehicleType })} />
          )}
          <Button
            icon={Plus}
            aria-label="Cadastrar manualmente"
            title="Cadastrar manualmente"
            onClick={() => setLayer({ kind: 'vehicle' })}
          >
            {/* The search needs the room. */}
            {allowed.length === 1 && <span data-extra>Cadastrar manualmente</span>}
          </Button>
          <PopupMenu
            icon={Settings2}
            label="Catálogos"
            items={[
              { label: 'Escolher catálogos', icon: Settings2, onPress: () => setLayer({ kind: 'setup' }) },
              {
                label: 'Marcas e modelos',
                small: `Somente a lista de ${vehicleTypePlural(type)}, sem os anos`,
                icon: Download,
                disabled: downloads,
                onPress: loadModels,
              },
              { label: 'Atualizar', icon: RefreshCw, onPress: load },
            ]}
          />
        </header>
        {!rows && vehicles.error ? (
          <RequestFailed error={vehicles.error} onRetry={load} />
        ) : (
          <div className="rows fixed vehicle-catalog" aria-busy={loading || undefined}>
            <Table
              columns={columns}
              rows={rows}
              rowKey={({ id }) => id}
              current={chosen?.id}
              onRest={({ id }) => choose(id)}
              onOpen={vehicle => setLayer({ kind: 'vehicle', vehicle })}
              empty={
                <EmptyState
                  icon={CarFront}
                  title="Nenhum veículo encontrado"
                  text="Sincronize o catálogo ou faça o primeiro cadastro manual."
                >
                  <Button icon={Plus} onClick={() => setLayer({ kind: 'vehicle' })}>
                    Cadastrar manualmente
                  </Button>
                </EmptyState>
              }
            />
          </div>
        )}
        <footer className="foot">
          <Pagination {...query} {...vehicles} onPage={page => ask({ page })} onSize={pageSize => ask({ pageSize })} />
        </footer>
      </div>
      {chosen ? (
        <ChosenVehicle
          key={chosen.id}
          vehicle={chosen}
          corner={corner}
          onEdit={() => setLayer({ kind: 'vehicle', vehicle: chosen })}
        />
      ) : (
        <>
          <Makes vehicles={vehicles} />
          <NextStep
            ref={corner}
            shortcut="Ctrl+Enter"
            busy={
              run?.state === 'running' &&
              `Sincronizando ${run.processed.toLocaleString('pt-BR')} • faltam ${run.remaining?.toLocaleString('pt-BR') ?? '...'}`
            }
            disabled={downloads}
            hint="Continua enquanto você trabalha em outra tela"
            onClick={() => downloadAll(type)}
          >
            Catálogo completo de {vehicleTypePlural(type)}
          </NextStep>
        </>
      )}
      {layer?.kind === 'setup' && <CatalogSetupDialog onClose={close} />}
      {layer?.kind === 'vehicle' && <VehicleDialog vehicle={layer.vehicle} type={type} onClose={close} />}
    </main>
  )
}

/** As long as nothing is chosen: the makes, to begin with. */
const Makes = ({ vehicles: { makes, ask } }: { vehicles: Vehicles }) => (
  <section className="aside" aria-label="Montadoras">
    <Head title="Montadoras, modelos e anos" />
    <nav className="menu vehicle-makes" aria-label="Montadoras">
      {makes.slice(0, mostMakes).map(({ make, model_count }) => (
        <MenuEntry key={make} onClick={() => ask({ search: make })}>
          {make}
          <small className="quiet">{model_count.toLocaleString('pt-BR')} modelo(s)</small>
        </MenuEntry>
      ))}
    </nav>
  </section>
)
