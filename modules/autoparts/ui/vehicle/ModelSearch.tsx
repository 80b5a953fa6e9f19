/*
 * Turns typed text into catalog rows and hands the picked one to the parent through onPick. The
 * query goes to useSuggestions, which searches with findVehicles and gives back the rows and the
 * props for the field and the list. Picking a row that has its year, or a base model already asked
 * for, ends the search. Picking another base model runs loadYears instead, which puts the year
 * rows in place of the results, so the user picks a second time.
 */
import './vehicle.css'
import { useState } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Suggestions } from '../../../../ui/shell/kit/choices/Suggestions'
import { SearchInput } from '../../../../ui/shell/kit/fields/SearchInput'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useShell } from '../../../../ui/shell/layout/shell'
import type { ListedVehicle } from '../../main/records'
import { useSuggestions } from '../list/use-suggestions'
import { findVehicles, isBaseModel } from './find'
import { typeOfVehicle, vehicleDetails, vehicleTypeIcon } from './words'

/**
 * Cut on this side after the answer arrives: a reply of 300 rows shows the first 120.
 */
const mostShown = 120

/** Without a year a model stands for all of them. */
const detailsWithYear = (row: ListedVehicle) =>
  vehicleDetails(row, !row.version.startsWith(String(row.year_start)) && (row.year_start || 'Todos os anos'))

/** Finds a vehicle among the company's catalogs. A model that has no years yet is asked for them first. */
export function ModelSearch({
  vehicle,
  focused,
  onPick,
}: {
  vehicle: Fields | null
  focused: boolean
  onPick(row: ListedVehicle): void
}) {
  // Read once, when the component mounts: a vehicle with make Fiat and model Uno starts the search
  // as "Fiat Uno". A vehicle that changes later does not overwrite what the user is typing. The
  // trim drops the joining space where one of the two is empty.
  const [query, setQuery] = useState(() => [vehicle?.make, vehicle?.model].map(textOf).join(' ').trim())
  const [loading, setLoading] = useState(false)
  /** Models that were asked for their years already: whoever presses one again means the model itself. */
  const [known, setKnown] = useState<ReadonlySet<number>>(new Set())
  const { managedTerminal } = useShell('managedTerminal')
  const needsYears = (row: ListedVehicle) => isBaseModel(row) && !known.has(row.id)
  const { rows, replace, field, list } = useSuggestions<ListedVehicle>({
    text: query,
    find: async query => (await findVehicles({ query })).slice(0, mostShown),
    onPick(row) {
      // A pick during a load is dropped; it would otherwise start a second sync or hand up a row
      // whose years are still on their way.
      if (loading) return
      if (needsYears(row)) loadYears(row)
      else onPick(row)
    },
  })

  async function loadYears(row: ListedVehicle) {
    setLoading(true)
    try {
      const { vehicles, count } = await rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: row.id })
      // Base models are taken out of the reply, so only rows with a year are offered. Where none
      // remain, the pressed row stays alone in the list and a second press picks it.
      const years = vehicles.filter(found => !isBaseModel(found))
      replace(years.length ? years : [row])
      notify(`${count} anos carregados. Escolha o ano do veículo do orçamento.`)
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    } finally {
      // Runs after a failure too, so a model whose years could not be loaded can still be picked
      // by pressing it again. The set is copied because React compares state by reference and
      // would not render again for the same set changed in place.
      setKnown(known => new Set(known).add(row.id))
      setLoading(false)
    }
  }

  return (
    <>
      <SearchInput
        {...field}
        label="Buscar veículo"
        autoFocus={focused}
        placeholder="Digite o modelo; aparecem somente os catálogos escolhidos"
        value={query}
        onChange={setQuery}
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
      {!loading && !!rows?.length && (
        <div className="vehicle-results">
          <Suggestions {...list} label="Veículos encontrados" rows={rows} rowKey={({ id }) => id}>
            {row => (
              <>
                <Icon of={vehicleTypeIcon(typeOfVehicle(row))} />
                <span className="two">
                  <b>
                    {row.make} {row.model}
                  </b>
                  <small>{needsYears(row) ? 'Carregar anos FIPE' : detailsWithYear(row)}</small>
                </span>
              </>
            )}
          </Suggestions>
        </div>
      )}
    </>
  )
}
