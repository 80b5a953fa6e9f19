/*
 * Edits the places where a part is stored, kept in the record under `_autoparts_locations`. The
 * columns of the table come from two lists, one of text and one of amounts, and every edit writes
 * a new list of places to the record. Places have no id, so changing and removing go by position
 * in the list. Adding one also moves the focus into the new row, which needs the row on screen
 * first.
 */
import { Plus, X } from 'lucide-react'
import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { type Fields, listOf, numberOf } from '../../../../../common/fields'
import { FigureCell, TextCell } from '../../../../../ui/catalog/editor/variants/cells'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { typedText } from '../../../../../ui/shell/words/typed-text'

/**
 * Pairs of record field and heading, in column order. Headings and cells are both drawn from them,
 * so an entry added here gets both.
 */
const places = [
  ['store_name', 'Loja'],
  ['warehouse', 'Depósito'],
  ['aisle', 'Corredor'],
  ['shelf', 'Prateleira'],
  ['bin_location', 'Gaveta'],
] as const
const amounts = [
  ['stock', 'Estoque'],
  ['reserved_stock', 'Reservado'],
] as const

/**
 * Shared by all added places, which is fine because `change` copies a place before altering it.
 * `min_stock` and `max_stock` have no column here; they are stored with the place and kept through
 * edits.
 */
const newPlace = {
  ...{ store_name: 'Loja principal', warehouse: 'Depósito principal', aisle: '', shelf: '', bin_location: '' },
  ...{ stock: 0, reserved_stock: 0, min_stock: 0, max_stock: 0 },
}

/** Where a part lies: a line for each place. */
export function Shelves() {
  const { record, edit } = useRecord()
  const locations = listOf(record._autoparts_locations)
  const store = (next: readonly Fields[]) => edit({ _autoparts_locations: next })
  // Copies just the place at that index: changing place 1 of three leaves 0 and 2 the very same
  // objects.
  const change = (at: number, changed: Fields) =>
    store(locations.map((place, index) => (index === at ? { ...place, ...changed } : place)))
  const section = useRef<HTMLElement>(null)
  function add() {
    // Makes React draw the new row before going on. Otherwise the next line would still find the
    // row that was last before, or none in an empty list.
    flushSync(() => store([...locations, newPlace]))
    // Looks for the first input of the last row whose value attribute is empty; shop and warehouse
    // come filled in from newPlace and are passed over. If there is none, the focus stays where it
    // is.
    section.current?.querySelector<HTMLElement>('tbody > tr:last-child input[value=""]')?.focus()
  }
  return (
    <section ref={section} aria-label="Lojas, depósitos, corredores, prateleiras e gavetas">
      {locations.length > 0 && (
        <table className="table cells parts-shelves">
          <thead>
            <tr>
              {places.map(([column, label]) => (
                <th key={column}>{label}</th>
              ))}
              {amounts.map(([column, label]) => (
                <th key={column} className="n">
                  {label}
                </th>
              ))}
              <td />
            </tr>
          </thead>
          <tbody>
            {locations.map((place, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a new place has nothing else to be known by.
              <tr key={at}>
                {places.map(([column, label]) => (
                  <TextCell
                    key={column}
                    label={`${label} ${at + 1}`}
                    value={typedText(place[column])}
                    onChange={text => change(at, { [column]: text })}
                  />
                ))}
                {amounts.map(([column, label]) => (
                  <FigureCell
                    key={column}
                    label={`${label} ${at + 1}`}
                    decimals={3}
                    value={numberOf(place[column])}
                    onChange={amount => change(at, { [column]: amount })}
                  />
                ))}
                <td>
                  <IconButton
                    icon={X}
                    label={`Remover localização ${at + 1}`}
                    onClick={() => store(locations.filter((_, index) => index !== at))}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      <div className="more">
        <Button icon={Plus} onClick={add}>
          Adicionar localização
        </Button>
      </div>
    </section>
  )
}
