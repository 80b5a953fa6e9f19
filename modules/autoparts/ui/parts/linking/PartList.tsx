/*
 * Shows the found parts as toggle buttons, each with a second button that opens its codes. It
 * holds no state: the choice comes from above, and both clicks are reported back with the whole
 * part.
 */
import { Check, Settings2 } from 'lucide-react'
import { textOf } from '../../../../../common/fields'
import { Icon } from '../../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { Loading } from '../../../../../ui/shell/kit/lists/Loading'
import type { FoundPart } from '../../../main/records'
import type { Parts } from './use-parts'

/**
 * The barcode appears just where brand, part number and OEM code are all empty, so a part with few
 * data can still be told apart.
 */
const marksOf = ({ brand, part_number, oem_code, barcode }: FoundPart): string =>
  [textOf(brand), part_number && `Peça ${part_number}`, oem_code && `OEM ${oem_code}`].filter(Boolean).join(' • ') ||
  textOf(barcode)

/** Parts to choose; behind each, its codes. */
export function PartList({
  parts,
  chosen,
  onToggle,
  onCodes,
}: {
  parts: Parts
  /**
   * Part names by id; here the id alone decides whether a button is pressed.
   */
  chosen: ReadonlyMap<number, string>
  onToggle(part: FoundPart): void
  onCodes(part: FoundPart): void
}) {
  const { rows, loading } = parts
  // No rows yet differs from an empty result. Once there are rows, they stay on screen during a
  // reload and the list is merely marked as busy.
  if (!rows) return loading ? <Loading title="Carregando peças…" /> : null
  if (!rows.length) return <EmptyState title="Nenhuma peça encontrada" text="Procure por outro nome ou código." />
  return (
    <ul className="parts-choice" aria-busy={loading || undefined}>
      {rows.map(part => (
        <li key={part.id}>
          <button type="button" aria-pressed={chosen.has(part.id)} onClick={() => onToggle(part)}>
            <Icon of={Check} />
            <span className="two">
              <span>{part.name}</span>
              <small>
                <span>{marksOf(part)}</span>
                <span>{part.application_count} aplicação(ões)</span>
              </small>
            </span>
          </button>
          <IconButton icon={Settings2} label={`Códigos técnicos de ${part.name}`} onClick={() => onCodes(part)} />
        </li>
      ))}
    </ul>
  )
}
