/*
 * Draws one part as a button of the grid, and lends codesOf and Place to the other views that name
 * a part or tell its stock. The card keeps no state: cart quantity, selection and sold-out mark
 * come in as props, so memo can skip the cards for which nothing changed.
 */
import { memo } from 'react'
import { type Fields, idOf, numberOf, textOf } from '../../../../../common/fields'
import { isServiceType } from '../../../../../common/pricing/catalog-price'
import { foldSearchText } from '../../../../../common/text'
import { pressFromSearch } from '../../../../../ui/pos/focus-search'
import { Photo, shownPrice, unitSuffix } from '../../../../../ui/pos/screen/ProductCard'
import { formatQuantity3 } from '../../../../../ui/shell/words/formats'
import type { CounterPart } from '../../../main/counter/search'

const filled = (...parts: unknown[]) => parts.map(textOf).filter(Boolean)

/**
 * Takes the first filled one of the three numbers, in this order. With no brand and no number the
 * result is an empty string, which callers test for before they add a separator.
 */
export const codesOf = (part: Fields): string =>
  filled(part.brand, part.part_number || part.manufacturer_code || part.oem_code).join(' ')

/** How many there are and where: "12 em B-3-07". */
export function Place({ part }: { part: CounterPart }) {
  if (isServiceType(part.product_type)) return <small>Serviço</small>
  const left = numberOf(part.autoparts_available_stock)
  const kit = part.kit_component_count > 0
  // A kit returns before the shelf is looked at. Exactly 1 takes the singular; 0 and 2 are "kits".
  if (kit)
    return (
      <small title="Quantos as peças em estoque permitem montar">
        {formatQuantity3(left)} {left === 1 ? 'kit' : 'kits'}
      </small>
    )
  return (
    <small title={part.autoparts_location_summary || 'Localização não informada'}>
      {formatQuantity3(left)}
      {part.autoparts_shelf && (
        <>
          {' em '}
          <b>{part.autoparts_shelf}</b>
        </>
      )}
    </small>
  )
}

/** "Dianteira", unless the part is called so: "Pastilha dianteira". */
function positionOf({ name, position }: CounterPart): string {
  // Without its last letter the word matches either gender: "Dianteiro" is found in "Pastilha
  // dianteira" by "dianteir".
  const stem = foldSearchText(position).split(/\s+/)[0]!.slice(0, -1)
  // A position of one letter leaves an empty stem, and includes('') is true for every name; the
  // test of the stem keeps such a position on the card.
  return stem && foldSearchText(name).includes(stem) ? '' : position
}

type CardProps = {
  part: CounterPart
  inCart: number
  selected: boolean
  soldOut: boolean
  onPick(part: CounterPart): void
}

/** A part with its number, what has to be looked at, price and shelf. */
export const PartCard = memo(function PartCard({ part, inCart, selected, soldOut, onPick }: CardProps) {
  const suffix = unitSuffix(part)
  const details = filled(codesOf(part), positionOf(part))
  // A sold-out part is marked with aria-disabled, not disabled, so a click still reaches onPick. A
  // service never gets the mark, whatever its stock says.
  return (
    <button
      type="button"
      className="product"
      aria-current={selected ? 'step' : undefined}
      aria-disabled={(soldOut && !isServiceType(part.product_type)) || undefined}
      title={filled(part.name, part.oem_code && `OEM ${part.oem_code}`, part.barcode).join(' • ')}
      onMouseDown={pressFromSearch}
      onClick={() => onPick(part)}
    >
      <Photo key={idOf(part.id)} product={part} />
      <span className="name">
        {textOf(part.name)} {details.length > 0 && <small>{details.join(' • ')}</small>}
      </span>
      {part.mustCheck && <small className="check">{filled('Exige conferência', part.restrictions).join(': ')}</small>}
      <span className="price">
        <b>{shownPrice(part)}</b>
        {suffix && <small>{suffix}</small>}
        {inCart > 0 && <span className="tag info">{formatQuantity3(inCart)}</span>}
        <Place part={part} />
      </span>
    </button>
  )
})
