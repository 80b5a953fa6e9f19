import { CarFront, PackageSearch, Search } from 'lucide-react'
import { useRef, useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { shownPrice } from '../../../../../ui/pos/screen/ProductCard'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { MenuEntry } from '../../../../../ui/shell/kit/choices/MenuEntry'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../../../ui/shell/kit/lists/RequestFailed'
import { useShell } from '../../../../../ui/shell/layout/shell'
import { useRequest } from '../../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../../ui/shell/use-debounced-value'
import type { CounterPart } from '../../../main/counter/search'
import { typeOfVehicle, vehicleTypeIcon } from '../../vehicle/words'
import { BackToGoods } from '../BackToGoods'
import { chooseVehicle, openFinder } from '../finder'
import { saleVehicleOf } from '../sale-vehicle'
import { useFinderKeys } from '../use-finder-keys'
import { sellPart } from './offers'
import { codesOf, Place } from './PartCard'
import { printedBarcode, useTypedPart } from './use-typed-part'

/** A part by its name or any of its numbers, and the vehicles that it fits. */
export function PartSearch() {
  const { managedTerminal } = useShell('managedTerminal')
  const [text, setText] = useState('')
  const [at, setAt] = useState(0)
  const partQuery = useDebouncedValue(text.trim(), 160)
  const found = useRequest('autoparts:search', { partQuery, page: 1, pageSize: 60 })
  const list = useRef<HTMLDivElement>(null)
  const parts = found.data?.products ?? []
  const answered = !found.busy && partQuery === text.trim()
  const chosen = parts[at]

  function type(next: string) {
    setText(next)
    setAt(0)
  }
  function move(step: number) {
    const to = Math.max(0, Math.min(parts.length - 1, at + step))
    setAt(to)
    list.current?.querySelectorAll('button')[to]?.scrollIntoView({ block: 'nearest' })
  }
  const clear = () => type('')
  const enterTyped = useTypedPart({
    ...{ text: text.trim(), answered, parts, total: found.data?.total ?? 0 },
    ...{ onPick: sellPart, onClear: clear, otherwise() {} },
  })
  const keys = {
    ArrowDown: () => move(1),
    ArrowUp: () => move(-1),
    PageDown: () => move(8),
    PageUp: () => move(-8),
    Enter: () => (answered && chosen ? sellPart(chosen) : enterTyped()),
    clear,
  }
  useFinderKeys(keys, printedBarcode)

  return (
    <>
      <div className="input">
        <Icon of={Search} />
        <input
          data-search-place
          placeholder="Nome da peça, código, SKU, OEM ou referência"
          aria-label="Buscar peça"
          autoComplete="off"
          spellCheck={false}
          // biome-ignore lint/a11y/noAutofocus: the next key looks for a part.
          autoFocus
          value={text}
          onChange={event => type(event.target.value)}
        />
        {!managedTerminal && (
          <IconButton
            icon={CarFront}
            label="Buscar pelo veículo"
            onMouseDown={pressFromSearch}
            onClick={() => openFinder('vehicle')}
          />
        )}
      </div>
      <fieldset className="tabs" aria-label="Localizador de peças">
        <BackToGoods>Peça</BackToGoods>
        <p className="finder-status" role="status">
          {managedTerminal
            ? 'O catálogo de veículos fica no computador Host. Busque pelo nome ou código da peça.'
            : statusOf(found.data?.total ?? 0, parts.length)}
        </p>
      </fieldset>
      {found.error && !parts.length ? (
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
                    {numberOf(part)}
                    <Place part={part} />
                  </>
                }
                amount={shownPrice(part)}
                aria-current={index === at ? 'step' : undefined}
                onMouseDown={pressFromSearch}
                onClick={() => setAt(index)}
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

const statusOf = (total: number, shown: number) =>
  total > shown ? `${shown} de ${total} peças • digite mais do nome ou do código` : 'Escolha a peça e veja os veículos'

/** "Firmo FP-2091 • ", where it has a number at all. */
const numberOf = (part: CounterPart) =>
  [codesOf(part) || textOf(part.barcode)].filter(Boolean).map(text => `${text} • `)

function FittedVehicles({ part }: { part: CounterPart }) {
  const vehicles = useRequest('autoparts:part-vehicles', { productId: part.id })
  if (vehicles.error) return <RequestFailed error={vehicles.error} onRetry={vehicles.reload} />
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
