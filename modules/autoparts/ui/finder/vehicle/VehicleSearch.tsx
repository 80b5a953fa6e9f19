import { ArrowLeftRight, CarFront, Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { usePos } from '../../../../../ui/pos/state'
import { rendererApi } from '../../../../../ui/shell/client'
import { Icon } from '../../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { MenuEntry } from '../../../../../ui/shell/kit/choices/MenuEntry'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { withClientTimeout } from '../../../../../ui/shell/with-timeout'
import { plateOf, plateText } from '../../../common/plate'
import { typeOfVehicle, vehicleTypeIcon } from '../../vehicle/words'
import { BackToGoods } from '../BackToGoods'
import { chooseVehicle, finderTarget, openFinder } from '../finder'
import { type SaleVehicle, saleVehicleOf, withModel } from '../sale-vehicle'
import { useFinderKeys } from '../use-finder-keys'
import { badgeOf, detailOf, type FoundVehicle, isModelOfAllYears, titleOf } from './found-vehicles'
import { typedPlate, useVehicleSearch } from './use-vehicle-search'

/** Which car it is: by its plate, its model, or from the cars of the sale's customer. */
export function VehicleSearch({ car }: { /** Known by all but its model. */ car?: SaleVehicle }) {
  const customerId = usePos(state => idOf(state.draft.customer.id))
  const [text, setText] = useState(() => (car ? likeModel(car) : ''))
  const [years, setYears] = useState<readonly FoundVehicle[] | null>(null)
  const [at, setAt] = useState(0)
  const search = useVehicleSearch(text, customerId)
  const list = useRef<HTMLDivElement>(null)
  const loading = useRef(false)
  // Enter came before the answer: the first car of the answer is meant.
  const waiting = useRef<string | null>(null)
  // A plate that nobody knows stays with the car whose model is typed next.
  const plate = useRef(textOf(car?.plate))

  const answered = search.text === text
  const found = years ?? search.found
  const typed = typedPlate(text)
  if (typed) plate.current = search.found.some(({ vehicle }) => isCarOf(vehicle, typed)) ? textOf(car?.plate) : typed

  function type(next: string) {
    setText(next)
    setYears(null)
    setAt(0)
    waiting.current = null
  }

  async function choose({ kind, vehicle }: FoundVehicle) {
    const stillAsked = finderTarget()
    if (kind === 'catalog' && isModelOfAllYears(vehicle) && !years && (await showYears(vehicle))) return
    if (!stillAsked()) return
    const known = { ...car, plate: plate.current }
    chooseVehicle(kind === 'catalog' ? withModel(known, vehicle) : saleVehicleOf(vehicle), vehicle.customer_id)
  }

  /** False where its years can't be had, as without a network: the model itself is then chosen. */
  async function showYears(model: Fields): Promise<boolean> {
    if (loading.current) return true
    loading.current = true
    const rows = await yearsOf(model).finally(() => {
      loading.current = false
    })
    if (!rows.length) return false
    const all: FoundVehicle = { key: 'all', kind: 'catalog', vehicle: { ...model, source: 'all-years' } }
    setYears([...rows.map((vehicle): FoundVehicle => ({ key: String(vehicle.id), kind: 'catalog', vehicle })), all])
    setAt(0)
    return true
  }

  function move(step: number) {
    const to = Math.max(0, Math.min(found.length - 1, at + step))
    setAt(to)
    list.current?.querySelectorAll('button')[to]?.scrollIntoView({ block: 'nearest' })
  }

  useFinderKeys({
    ArrowDown: () => move(1),
    ArrowUp: () => move(-1),
    PageDown: () => move(10),
    PageUp: () => move(-10),
    Enter() {
      if ((answered || years) && found[at]) choose(found[at])
      else if (!answered) waiting.current = text
    },
    clear: () => type(''),
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each answer.
  useEffect(() => {
    const [first] = search.found
    if (first && waiting.current !== null && waiting.current === search.text) {
      waiting.current = null
      choose(first)
    }
  }, [search])

  return (
    <>
      <div className="input">
        <Icon of={Search} />
        <input
          data-search-place
          placeholder="Digite POP 110, CG 160, Onix ou uma placa…"
          aria-label="Buscar veículo"
          autoComplete="off"
          spellCheck={false}
          // biome-ignore lint/a11y/noAutofocus: whoever opens it types the plate next.
          autoFocus
          value={text}
          onFocus={event => event.currentTarget.select()}
          onChange={event => type(event.target.value)}
        />
        <IconButton
          icon={ArrowLeftRight}
          label="Buscar a peça e ver veículos"
          onMouseDown={pressFromSearch}
          onClick={() => openFinder('part')}
        />
      </div>
      <fieldset className="tabs" aria-label="Localizador de peças">
        <BackToGoods>Veículo</BackToGoods>
        <p className="finder-status" role="status">
          {statusOf()}
        </p>
      </fieldset>
      {answered && !found.length ? (
        <div className="products none">
          <EmptyState icon={CarFront} {...nothingFound(text, search.asksPlate)} />
        </div>
      ) : (
        <div className="finder-vehicles products menu" ref={list}>
          {found.map((entry, index) => (
            <MenuEntry
              key={entry.key}
              icon={vehicleTypeIcon(typeOfVehicle(entry.vehicle))}
              small={detailOf(entry)}
              tag={badgeOf(entry)}
              aria-current={index === at ? 'step' : undefined}
              onMouseDown={pressFromSearch}
              onClick={() => choose(entry)}
            >
              {titleOf(entry)}
            </MenuEntry>
          ))}
        </div>
      )}
    </>
  )

  function statusOf(): string {
    if (years) return 'Escolha o ano do veículo'
    if (car && text && !typedPlate(text))
      return 'O catálogo não tem este veículo. Escolha o modelo: o resto fica na venda.'
    if (search.asksPlate) return 'Consultando a placa…'
    if (plate.current && !typedPlate(text)) return `Escolha o modelo da placa ${plateText(plate.current)}`
    return answered ? `${found.length} resultado(s) • use ↑↓ e Enter` : 'Buscando veículos selecionados…'
  }
}

/** A customer's own car, which another model is not. */
const isCarOf = (vehicle: Fields, plate: string): boolean =>
  Boolean(vehicle.customer_id) && plateOf(vehicle.plate) === plate

/** "Brisa 2013": under its whole name the catalog doesn't have it. */
const likeModel = ({ model, year }: SaleVehicle): string =>
  [textOf(model).split(/\s+/)[0], idOf(year) || ''].filter(Boolean).join(' ')

function nothingFound(text: string, asksPlate: boolean) {
  if (!typedPlate(text)) return { title: 'Nenhum veículo encontrado', text: 'Procure por outra palavra do modelo.' }
  const title = asksPlate ? 'Consultando a placa…' : `${plateText(typedPlate(text))} não está cadastrada`
  return { title, text: 'Digite o modelo: a placa fica na venda.' }
}

/** Longer nobody at the counter waits for the price table. */
const patienceMs = 4000

/** The years of a model that this computer has, else those of the price table. */
async function yearsOf(model: Fields): Promise<readonly Fields[]> {
  const { make, model: name, vehicle_type: vehicleType } = model
  const known = async () => {
    const rows = await rendererApi.invoke('autoparts:vehicles:list', { make, model: name, vehicleType })
    return ('rows' in rows ? rows.rows : rows).filter(row => row.year_start > 0)
  }
  const here = await known().catch(() => [])
  if (here.length) return here
  try {
    const { count } = await withClientTimeout(
      rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: idOf(model.id) }),
      patienceMs,
      '',
    )
    notify(`${idOf(count)} anos FIPE carregados. Escolha o ano exato do veículo.`)
    return await known()
  } catch {
    return []
  }
}
