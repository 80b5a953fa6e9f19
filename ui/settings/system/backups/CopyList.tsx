/*
 * Draws a list of backup copies that can be ticked, deleted together or one by one, and restored.
 * Ticks are held as ids and crossed with the copies handed in at every render, so the buttons work
 * on what the list still holds. Nothing is deleted or restored here: both go to the parent through
 * callbacks, and the parent hands in the new list.
 */
import { Trash2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Check } from '../../../shell/kit/choices/Check'
import { Head } from '../../../shell/kit/figures/Head'
import { type Copy, fullName } from './copies'

/** Who looks for a copy looks for one of the last days; the rest comes when asked for. */
const shownAtFirst = 8

/** The copies of one place, the newest first. */
export function CopyList({
  title,
  below,
  copies,
  disabled,
  onRestore,
  onDelete,
  children,
}: {
  title: string
  below?: string
  copies: Copy[]
  /**
   * Holds back deleting and restoring; ticking and unfolding the list go on working.
   */
  disabled: boolean
  onRestore(copy: Copy): void
  /**
   * Gets the ticked ids, or just the row's own id from its bin, whatever else is ticked.
   */
  onDelete(ids: Copy['id'][]): void
  /** Stands there while there are none. */
  children: ReactNode
}) {
  const [whole, setWhole] = useState(false)
  // May still hold ids that have left the list, so read `selected` instead. With copies a, b, c
  // and ticks b, x, `selected` is b alone.
  const [ticked, setTicked] = useState<readonly Copy['id'][]>([])
  // A copy may be gone by now.
  const ids = copies.map(({ id }) => id)
  const selected = ids.filter(id => ticked.includes(id))
  // An empty list would otherwise count as wholly selected, since 0 equals 0.
  const all = ids.length > 0 && selected.length === ids.length

  return (
    <div className="copies">
      <Head title={title} below={below} />
      <div className="choosing">
        <Button
          look="ghost"
          disabled={!ids.length}
          onClick={() => {
            // `ids` covers the copies beyond the first eight too, and those are about to be
            // unfolded.
            setTicked(all ? [] : ids)
            // Nobody deletes what they have not seen.
            setWhole(true)
          }}
        >
          {all ? 'Limpar seleção' : 'Selecionar todos'}
        </Button>
        <Button look="ghost" disabled={disabled || !selected.length} onClick={() => onDelete(selected)}>
          Excluir selecionados ({selected.length})
        </Button>
      </div>
      {copies.length === 0 && children}
      <ul className="entries">
        {copies.slice(0, whole ? undefined : shownAtFirst).map(copy => (
          <li key={copy.id} title={copy.file}>
            <Check
              checked={selected.includes(copy.id)}
              onChange={on => setTicked(on ? [...selected, copy.id] : selected.filter(id => id !== copy.id))}
            >
              <span className="two">
                {copy.name}
                {copy.before && <small className="quiet">{copy.before}</small>}
              </span>
            </Check>
            <span className="two end">
              {copy.day}
              <small className="quiet">{copy.about}</small>
            </span>
            <Button
              look="ghost"
              disabled={disabled}
              aria-label={`Restaurar ${fullName(copy)}, ${copy.day} ${copy.about}`}
              onClick={() => onRestore(copy)}
            >
              Restaurar
            </Button>
            <IconButton
              icon={Trash2}
              label="Excluir somente este backup"
              disabled={disabled}
              onClick={() => onDelete([copy.id])}
            />
          </li>
        ))}
      </ul>
      {!whole && copies.length > shownAtFirst && (
        <Button look="ghost" onClick={() => setWhole(true)}>
          Mostrar mais {copies.length - shownAtFirst}
        </Button>
      )}
    </div>
  )
}
