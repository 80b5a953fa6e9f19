import './vehicle.css'
import { ArrowLeftRight } from 'lucide-react'
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Suggestions, suggesting } from '../../../../ui/shell/kit/choices/Suggestions'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { SearchInput } from '../../../../ui/shell/kit/fields/SearchInput'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useShell } from '../../../../ui/shell/layout/shell'
import type { ListedVehicle } from '../../main/records'
import { saleVehicleOf } from '../finder/sale-vehicle'
import { findVehicles, isBaseModel } from './find'
import { VehicleBadge } from './VehicleBadge'
import { typeOfVehicle, vehicleDetails, vehicleTypeIcon } from './words'

const typingPauseMs = 170
const mostShown = 120

/** What only this one car has, and what stays when another model is chosen for it. */
const ownFields = (vehicle: Fields | null) => ({
  plate: textOf(vehicle?.plate),
  vin: textOf(vehicle?.vin),
  mileage: vehicle?.mileage ?? '',
  notes: textOf(vehicle?.notes),
})

/** The vehicle that a quote is for, where it is for one. */
export function QuoteVehicleEditor({
  vehicle,
  onChange,
}: {
  vehicle: Fields | null
  onChange(vehicle: Fields | null): void
}) {
  const [searching, search] = useState(!vehicle)
  // A new quote begins with its customer: only who asks for another vehicle is led to the search.
  const byHand = useRef(false)
  const openSearch = (open: boolean) => {
    byHand.current = true
    search(open)
  }
  const plate = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (!searching && byHand.current) plate.current?.focus()
  }, [searching])
  const edit = (change: Fields) => onChange({ ...(vehicle ?? { vehicleType: 'car' }), ...change })
  return (
    <div className="vehicle-quote">
      {vehicle && (
        <div className="vehicle-named">
          <VehicleBadge
            vehicle={vehicle}
            onRemove={() => {
              onChange(null)
              openSearch(true)
            }}
          />
          <Button icon={ArrowLeftRight} onClick={() => openSearch(!searching)}>
            Trocar veículo
          </Button>
        </div>
      )}
      {searching && (
        <VehicleSearch
          focused={byHand.current}
          vehicle={vehicle}
          onPick={row => {
            const chosen = saleVehicleOf(row)
            onChange({ ...chosen, label: chosen.description, ...ownFields(vehicle) })
            openSearch(false)
          }}
        />
      )}
      {vehicle && (
        <div className="fields">
          <Field label="Placa">
            <input
              ref={plate}
              className="input"
              autoComplete="off"
              placeholder="ABC1D23"
              value={textOf(vehicle.plate)}
              onChange={event => edit({ plate: event.target.value.toUpperCase().slice(0, 8) })}
            />
          </Field>
          <Field label="Quilometragem">
            <input
              className="input"
              autoComplete="off"
              inputMode="numeric"
              placeholder="Km atual"
              value={vehicle.mileage ? String(vehicle.mileage) : ''}
              onChange={event => edit({ mileage: Number(digitsOf(event.target.value).slice(0, 7)) })}
            />
          </Field>
          <Field label="Chassi / VIN">
            <input
              className="input"
              autoComplete="off"
              value={textOf(vehicle.vin)}
              onChange={event => edit({ vin: event.target.value.toUpperCase().slice(0, 32) })}
            />
          </Field>
          <Field label="Observação do veículo" full>
            <input
              className="input"
              autoComplete="off"
              placeholder="Defeito relatado, lado da peça, observações..."
              value={String(vehicle.notes ?? '')}
              onChange={event => edit({ notes: event.target.value })}
            />
          </Field>
        </div>
      )}
    </div>
  )
}

const detailsOf = (row: ListedVehicle, known: ReadonlySet<number>) =>
  needsYears(row, known)
    ? 'Carregar anos FIPE'
    : vehicleDetails(row, !row.version.startsWith(String(row.year_start)) && (row.year_start || 'Todos os anos'))

const needsYears = (row: ListedVehicle, known: ReadonlySet<number>) => isBaseModel(row) && !known.has(row.id)

function VehicleSearch({
  vehicle,
  focused,
  onPick,
}: {
  vehicle: Fields | null
  focused: boolean
  onPick(row: ListedVehicle): void
}) {
  const [query, setQuery] = useState(() => [vehicle?.make, vehicle?.model].map(textOf).join(' ').trim())
  const [rows, setRows] = useState<ListedVehicle[]>()
  const [loading, setLoading] = useState(false)
  /** Models that were asked for their years already: whoever presses one again means the model itself. */
  const [known, setKnown] = useState<ReadonlySet<number>>(new Set())
  const [active, point] = useState(0)
  const { managedTerminal } = useShell('managedTerminal')
  const listId = useId()
  const latest = useRef(0)

  useEffect(() => {
    const mine = ++latest.current
    if (!query.trim()) {
      setRows(undefined)
      return
    }
    const timer = setTimeout(async () => {
      try {
        const found = await findVehicles({ query })
        if (mine !== latest.current) return
        setRows(found)
        point(0)
      } catch (failure) {
        if (mine === latest.current) notify(errorMessage(failure), 'error')
      }
    }, typingPauseMs)
    return () => {
      clearTimeout(timer)
      latest.current++
    }
  }, [query])

  async function loadYears(row: ListedVehicle) {
    const mine = ++latest.current
    setLoading(true)
    try {
      const { vehicles, count } = await rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: row.id })
      if (mine !== latest.current) return
      const years = vehicles.filter(found => !isBaseModel(found))
      setRows(years.length ? years : [row])
      point(0)
      notify(`${count} anos carregados. Escolha o ano do veículo do orçamento.`)
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    } finally {
      setKnown(known => new Set(known).add(row.id))
      setLoading(false)
    }
  }

  const shown = rows?.slice(0, mostShown) ?? []
  const take = (row: ListedVehicle) => (needsYears(row, known) ? loadYears(row) : onPick(row))

  function onKeyDown(event: KeyboardEvent) {
    const row = shown[active]
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (!row || event.ctrlKey || (event.key !== 'Enter' && !step)) return
    event.preventDefault()
    if (step) point(Math.min(shown.length - 1, Math.max(0, active + step)))
    else if (!loading) take(row)
  }

  return (
    <>
      <SearchInput
        {...suggesting(listId, shown.length > 0, active)}
        label="Buscar veículo"
        autoFocus={focused}
        placeholder="Digite o modelo; aparecem somente os catálogos escolhidos"
        value={query}
        onChange={setQuery}
        onKeyDown={onKeyDown}
      />
      {loading && (
        <p className="quiet" role="status">
          Carregando anos...
        </p>
      )}
      {!loading && rows?.length === 0 && (
        <p className="quiet" role="status">
          {managedTerminal
            ? 'O catálogo de veículos fica no computador Host.'
            : 'Nenhum veículo encontrado. Procure por outra palavra do modelo.'}
        </p>
      )}
      {!loading && shown.length > 0 && (
        <div className="vehicle-results">
          <Suggestions
            id={listId}
            label="Veículos encontrados"
            rows={shown}
            rowKey={({ id }) => id}
            active={active}
            onPoint={point}
            onPick={take}
          >
            {row => (
              <>
                <Icon of={vehicleTypeIcon(typeOfVehicle(row))} />
                <span className="two">
                  <b>
                    {row.make} {row.model}
                  </b>
                  <small>{detailsOf(row, known)}</small>
                </span>
              </>
            )}
          </Suggestions>
        </div>
      )}
    </>
  )
}
