import { CarFront } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { usePos } from '../../../../../ui/pos/state'
import { MenuEntry } from '../../../../../ui/shell/kit/choices/MenuEntry'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../../../ui/shell/kit/lists/RequestFailed'
import { plateOf, plateText } from '../../../common/plate'
import { typeOfVehicle, vehicleTypeIcon } from '../../vehicle/words'
import { BackToGoods } from '../BackToGoods'
import { FinderField } from '../FinderField'
import { chooseVehicle, finderTarget } from '../finder'
import { type SaleVehicle, saleVehicleOf, withModel } from '../sale-vehicle'
import { useFinderKeys } from '../use-finder-keys'
import { useMarkedEntry } from '../use-marked-entry'
import { badgeOf, detailOf, type FoundVehicle, titleOf } from './found-vehicles'
import { typedPlate, withYear } from './typed'
import { useVehicleSearch } from './use-vehicle-search'
import { yearsOf } from './years'

/** Nobody looks for a car by so many figures. */
const barcode = /^\d{8,14}$/

/** Which car it is: by its plate, its model, or from the cars of the sale's customer. */
export function VehicleSearch({ car }: { /** Known by all but its model. */ car?: SaleVehicle }) {
  const customerId = usePos(state => idOf(state.draft.customer.id))
  const [text, setText] = useState(() => (car ? likeModel(car) : ''))
  const [years, setYears] = useState<readonly FoundVehicle[] | null>(null)
  const [search, searchAgain] = useVehicleSearch(text, customerId)
  const found = years ?? search?.found ?? []
  const answered = search?.text === text
  const { at, mark, list, keys } = useMarkedEntry(found.length)
  const plate = usePlateToKeep(textOf(car?.plate), typedPlate(text), search?.found)
  const asksYears = useRef(false)
  // Enter came before the answer: the first car of the answer is meant.
  const waiting = useRef<string | null>(null)

  function type(next: string) {
    setText(years ? withYear(text, next) : next)
    setYears(null)
    mark(0)
    waiting.current = null
  }

  async function choose({ kind, vehicle }: FoundVehicle) {
    const stillAsked = finderTarget()
    if (kind === 'model' && (await showYears(vehicle))) return
    if (!stillAsked()) return
    const ofCatalog = kind === 'model' || kind === 'catalog'
    chooseVehicle(ofCatalog ? withModel({ ...car, plate }, vehicle) : saleVehicleOf(vehicle), vehicle.customer_id)
  }

  /** False where its years can't be had, as without a network: the model itself is then chosen. */
  async function showYears(model: Fields): Promise<boolean> {
    if (asksYears.current) return true
    asksYears.current = true
    const rows = await yearsOf(model).finally(() => {
      asksYears.current = false
    })
    if (!rows.length) return false
    const entry = (key: string, vehicle: Fields): FoundVehicle => ({ key, kind: 'catalog', vehicle })
    setYears([...rows.map(row => entry(String(row.id), row)), entry('all', model)])
    mark(0)
    return true
  }

  useFinderKeys(
    {
      ...keys,
      Enter() {
        if (!answered && !years) waiting.current = text
        else if (found[at]) choose(found[at])
      },
    },
    { barcode, clear: () => type('') },
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each answer.
  useEffect(() => {
    const first = search?.found[0]
    if (!first || waiting.current !== search.text) return
    waiting.current = null
    choose(first)
  }, [search])

  return (
    <>
      <FinderField
        label="Buscar veículo"
        placeholder="Digite POP 110, CG 160, Onix ou uma placa…"
        value={text}
        onChange={type}
        other="part"
      />
      <fieldset className="tabs" aria-label="Localizador de peças">
        <BackToGoods>Veículo</BackToGoods>
        <p className="finder-status" role="status">
          {statusOf()}
        </p>
      </fieldset>
      {answered && !found.length ? (
        <div className="products none">
          {search.error ? (
            <RequestFailed error={search.error} onRetry={searchAgain} />
          ) : (
            <EmptyState icon={CarFront} {...nothingFound(typedPlate(text), search.asksPlate)} />
          )}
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
    if (search?.asksPlate) return 'Consultando a placa…'
    if (plate && !typedPlate(text)) return `Escolha o modelo da placa ${plateText(plate)}`
    if (!answered) return 'Buscando veículos selecionados…'
    return found.length ? `${found.length} resultado(s) • use ↑↓ e Enter` : ''
  }
}

/** A plate that nobody knows stays with the car whose model is typed next. One that a customer's car has does not. */
function usePlateToKeep(before: string, typed: string, found: readonly FoundVehicle[] = []): string {
  const plate = useRef(before)
  const isKnown = () => found.some(({ vehicle }) => vehicle.customer_id && plateOf(vehicle.plate) === typed)
  if (typed) plate.current = isKnown() ? before : typed
  return plate.current
}

/** "Brisa 2013": under its whole name the catalog doesn't have it. */
const likeModel = ({ model, year }: SaleVehicle): string =>
  [textOf(model).split(/\s+/)[0], idOf(year) || ''].filter(Boolean).join(' ')

function nothingFound(plate: string, asksPlate: boolean) {
  if (!plate) return { title: 'Nenhum veículo encontrado', text: 'Procure por outra palavra do modelo.' }
  return {
    title: asksPlate ? 'Consultando a placa…' : `${plateText(plate)} não está cadastrada`,
    text: 'Digite o modelo: a placa fica na venda.',
  }
}
