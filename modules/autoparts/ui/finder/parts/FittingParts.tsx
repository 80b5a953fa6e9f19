/*
 * Lists the parts for the sale's vehicle, with a text filter and category tabs, and hands a picked
 * one to sellPart. Text, category and page make up the request, but the text enters it only
 * trimmed and after a pause in typing. Until that answer is there, the parts already loaded are
 * narrowed on the spot, so the grid reacts to the keys at once. An answer that knows no vehicle
 * gives the place over to VehicleSearch.
 */
import { PackageSearch } from 'lucide-react'
import { useMemo, useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { foldSearchText } from '../../../../../common/text'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../../../ui/shell/kit/lists/RequestFailed'
import { useRequest } from '../../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../../ui/shell/use-debounced-value'
import type { CounterPart } from '../../../main/counter/search'
import { BackToGoods } from '../BackToGoods'
import { FinderField } from '../FinderField'
import { carOf, type SaleVehicle, shortName } from '../sale-vehicle'
import { VehicleSearch } from '../vehicle/VehicleSearch'
import { PartGrid, pageSize } from './PartGrid'
import { sellPart } from './sell-part'

/** What fits the sale's car. Whoever draws it gives it the car as its key: no part of another one can stay. */
export function FittingParts({ vehicle }: { vehicle: SaleVehicle }) {
  const [text, setText] = useState('')
  const [category, setCategory] = useState('')
  const [page, setPage] = useState(1)
  const partQuery = useDebouncedValue(text.trim(), 180)
  const found = useRequest('autoparts:search', { ...carOf(vehicle), partQuery, category, page, pageSize })
  const { data } = found
  // The last test matters in the pause after a key: no request runs yet, and without it the old
  // result would pass for the answer to the new text.
  const answered = !found.busy && !found.error && partQuery === text.trim()
  const shown = useMemo(() => (answered ? data?.products : narrowed(data?.products, text)), [answered, data, text])

  // Has to stand below the hooks, as React needs the same ones in every render.
  if (data && !data.vehicles.length) return <VehicleSearch car={vehicle} />
  // Page goes back to 1 with each change, since page 3 of the former list may not exist in the
  // narrower one. Typing passes an empty category and so searches all of them; a tab keeps the
  // text, and pressed again it lifts itself.
  const narrow = (query: string, kind: string) => {
    setText(query)
    setCategory(kind)
    setPage(1)
  }
  return (
    <>
      <FinderField
        label="Filtrar peças do veículo"
        placeholder="Filtrar peça, OEM ou referência"
        value={text}
        onChange={query => narrow(query, '')}
        other="part"
      />
      <fieldset className="tabs" aria-label="Peças do veículo">
        <BackToGoods>{shortName(vehicle)}</BackToGoods>
        {data?.categories.map(name => (
          <button
            key={name}
            type="button"
            aria-pressed={name === category}
            onMouseDown={pressFromSearch}
            onClick={() => narrow(text, name === category ? '' : name)}
          >
            {name}
          </button>
        ))}
      </fieldset>
      <PartGrid
        key={`${category}:${text}`}
        parts={shown ?? []}
        page={data?.page ?? 1}
        pages={data?.pages ?? 1}
        total={data?.total ?? 0}
        text={text.trim()}
        answered={answered}
        instead={insteadOfParts()}
        onPage={setPage}
        onPick={sellPart}
        onClear={() => narrow('', '')}
      />
    </>
  )

  // The order counts: an error wins over older data, then an empty busy frame stands until the
  // first answer, and null lets PartGrid draw its cards. The empty state waits for a finished
  // answer, so a local narrowing down to nothing doesn't yet claim that no part fits.
  function insteadOfParts() {
    if (found.error)
      return (
        <div className="products none">
          <RequestFailed error={found.error} onRetry={found.reload} />
        </div>
      )
    if (!data) return <div className="finder-parts products" aria-busy="true" />
    if (shown?.length || !answered) return null
    return (
      <div className="products none">
        <EmptyState icon={PackageSearch} {...nothing(text)} />
      </div>
    )
  }
}

const nothing = (text: string) =>
  text
    ? { title: 'Nenhuma peça deste veículo', text: 'Procure por outra palavra, ou entre todos os produtos.' }
    : {
        title: 'Nenhuma peça vinculada a este veículo',
        text: 'Cadastre a aplicação na peça ou use a busca livre do caixa.',
      }

/** Until the answer for the typed text comes, what is on the screen is narrowed by its name and numbers. */
function narrowed(parts: readonly CounterPart[] = [], text: string): readonly CounterPart[] {
  // Blank text leaves no words, and every() over none is true: all loaded parts stay.
  const words = foldSearchText(text).split(/\s+/).filter(Boolean)
  return parts.filter(part => {
    const { name, barcode, part_number, manufacturer_code, oem_code, brand } = part
    const held = foldSearchText([name, barcode, part_number, manufacturer_code, oem_code, brand].map(textOf).join('\n'))
    // Each word may sit in another field: "firmo 2041" finds the brand Firmo with the number
    // FP-2041.
    return words.every(word => held.includes(word))
  })
}
