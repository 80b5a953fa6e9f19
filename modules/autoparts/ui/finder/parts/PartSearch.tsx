/*
 * Finds parts by free text, without asking for a vehicle first, and shows beside the marked one
 * the vehicles it fits. The typed text goes through a pause into the request, and its hits feed
 * two hooks: useMarkedEntry for the mark and the keys that move it, useTypedPart for an Enter that
 * comes before the answer. A click on an entry only marks it; the button or Enter sells it. A
 * click on a fitted vehicle makes that one the sale's vehicle.
 */
import { PackageSearch } from 'lucide-react'
import { useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { shownPrice } from '../../../../../ui/pos/screen/ProductCard'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { MenuEntry } from '../../../../../ui/shell/kit/choices/MenuEntry'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../../../ui/shell/kit/lists/RequestFailed'
import { useShell } from '../../../../../ui/shell/layout/shell'
import { useRequest } from '../../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../../ui/shell/use-debounced-value'
import type { CounterPart } from '../../../main/counter/search'
import { typeOfVehicle, vehicleTypeIcon } from '../../vehicle/words'
import { BackToGoods } from '../BackToGoods'
import { FinderField } from '../FinderField'
import { chooseVehicle } from '../finder'
import { saleVehicleOf } from '../sale-vehicle'
import { useFinderKeys } from '../use-finder-keys'
import { useMarkedEntry } from '../use-marked-entry'
import { codesOf, Place } from './PartCard'
import { sellPart } from './sell-part'
import { printedBarcode, useTypedPart } from './use-typed-part'

/** A part by its name or any of its numbers, and the vehicles that it fits. */
export function PartSearch() {
  // On a managed terminal the switch to the vehicle search and the fitted vehicles are left out,
  // so autoparts:part-vehicles isn't asked there; the search for parts stays the same.
  const { managedTerminal } = useShell('managedTerminal')
  const [text, setText] = useState('')
  const partQuery = useDebouncedValue(text.trim(), 160)
  // No further page is ever asked for: beyond 60 hits statusOf tells the user to type more.
  const found = useRequest('autoparts:search', { partQuery, page: 1, pageSize: 60 })
  const parts = found.data?.products ?? []
  const answered = !found.busy && !found.error && partQuery === text.trim()
  const { at, mark, list, keys } = useMarkedEntry(parts.length)
  // Undefined when there are no hits, which is why Enter and the section below test it.
  const chosen = parts[at]

  // The mark goes back to the top with each new text; left on the eighth entry, it would point at
  // some other part of the next list or past its end.
  function type(next: string) {
    setText(next)
    mark(0)
  }
  const clear = () => type('')
  // No onSeveral here: an early Enter that turns out to have several hits sells nothing, and a
  // second Enter takes the marked one. With no hits at all, a text of eight or more digits is
  // cleared from the field and handed on as a product scan.
  const enterTyped = useTypedPart({
    text: text.trim(),
    answered,
    parts,
    total: found.data?.total ?? 0,
    onPick: sellPart,
    onClear: clear,
  })
  // Enter sells the marked part only when the list answers what is in the field. Before that,
  // enterTyped remembers the text and acts once its answer is there; otherwise the quick Enter of
  // a scanner would sell the first part of the former list.
  useFinderKeys(
    { ...keys, Enter: () => (answered && chosen ? sellPart(chosen) : enterTyped()) },
    { barcode: printedBarcode, clear },
  )

  return (
    <>
      <FinderField
        label="Buscar peça"
        placeholder="Nome da peça, código, SKU, OEM ou referência"
        value={text}
        onChange={type}
        other={managedTerminal ? undefined : 'vehicle'}
      />
      <fieldset className="tabs" aria-label="Localizador de peças">
        <BackToGoods>Peça</BackToGoods>
        <p className="finder-status" role="status">
          {managedTerminal
            ? 'O catálogo de veículos fica no computador Host. Busque pelo nome ou código da peça.'
            : statusOf(found.data?.total ?? 0, parts.length)}
        </p>
      </fieldset>
      {found.error ? (
        <div className="products none">
          <RequestFailed error={found.error} onRetry={found.reload} />
        </div>
      ) : answered && !parts.length ? (
        <div className="products none">
          <EmptyState
            icon={PackageSearch}
            title="Nenhuma peça encontrada"
            text="Procure por outra palavra ou número."
          />
        </div>
      ) : (
        <div className="finder-part products">
          <div className="menu" ref={list}>
            {parts.map((part, index) => (
              <MenuEntry
                key={part.id}
                small={
                  <>
                    {numberBefore(part)}
                    <Place part={part} />
                  </>
                }
                amount={shownPrice(part)}
                aria-current={index === at ? 'step' : undefined}
                onMouseDown={pressFromSearch}
                onClick={() => mark(index)}
              >
                {textOf(part.name)}
              </MenuEntry>
            ))}
          </div>
          {chosen && (
            <section aria-label={textOf(chosen.name)}>
              <h3>{textOf(chosen.name)}</h3>
              <Button
                shortcut="Enter"
                disabled={!(chosen.price > 0)}
                onMouseDown={pressFromSearch}
                onClick={() => sellPart(chosen)}
              >
                Adicionar ao cupom
              </Button>
              {!managedTerminal && <FittedVehicles key={chosen.id} part={chosen} />}
            </section>
          )}
        </div>
      )}
    </>
  )
}

/**
 * With 85 found and 60 shown it reads "60 de 85 peças" and asks for more text.
 */
const statusOf = (total: number, shown: number) =>
  total > shown ? `${shown} de ${total} peças • digite mais do nome ou do código` : 'Escolha a peça e veja os veículos'

/** "Firmo FP-2091 • ", where it has a number at all. */
function numberBefore(part: CounterPart): string {
  // The barcode steps in only where brand and numbers are all empty.
  const number = codesOf(part) || textOf(part.barcode)
  return number && `${number} • `
}

/**
 * Its caller gives the part's id as the key, so marking another part mounts it anew with a request
 * of its own.
 */
function FittedVehicles({ part }: { part: CounterPart }) {
  const vehicles = useRequest('autoparts:part-vehicles', { productId: part.id })
  if (vehicles.error) return <RequestFailed error={vehicles.error} onRetry={vehicles.reload} />
  // Draws nothing while the answer is out, so that the line about no linked vehicles shows only
  // once that is known.
  if (!vehicles.data) return null
  if (!vehicles.data.length) return <p className="quiet">Esta peça ainda não tem veículos vinculados</p>
  return (
    <div className="menu">
      {vehicles.data.map(vehicle => (
        <MenuEntry
          key={vehicle.id}
          icon={vehicleTypeIcon(typeOfVehicle(vehicle))}
          small={[
            vehicle.position,
            vehicle.compatibility_status === 'check' && 'Exige conferência',
            vehicle.restrictions,
          ]
            .filter(Boolean)
            .join(' • ')}
          title="Usar este veículo na venda"
          onMouseDown={pressFromSearch}
          onClick={() => chooseVehicle(saleVehicleOf(vehicle))}
        >
          {vehicle.label}
        </MenuEntry>
      ))}
    </div>
  )
}
