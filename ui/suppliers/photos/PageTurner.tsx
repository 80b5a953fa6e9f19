/*
 * Shows which page is in view and offers one step back or forward. It holds no position itself:
 * onTurn reports the wanted index, and the caller hands it back as at.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { IconButton } from '../../shell/kit/buttons/IconButton'

/** "Página 2 de 3", with the way to its neighbours. */
export const PageTurner = ({
  at,
  count,
  name,
  disabled = false,
  onTurn,
}: {
  /**
   * Counted from 0 but shown from 1: an index of 1 with three pages reads Página 2 de 3.
   */
  at: number
  count: number
  /** Of the photo's file. */
  name?: string
  disabled?: boolean
  onTurn(at: number): void
}) => (
  <nav className="page-turner" aria-label="Páginas da nota">
    <IconButton
      icon={ChevronLeft}
      label="Página anterior"
      disabled={disabled || at <= 0}
      onClick={() => onTurn(at - 1)}
    />
    <span className="two" role="status">
      <b>
        Página {at + 1} de {count}
      </b>
      {name && (
        <small className="quiet" title={name}>
          {name}
        </small>
      )}
    </span>
    <IconButton
      icon={ChevronRight}
      label="Próxima página"
      disabled={disabled || at + 1 >= count}
      onClick={() => onTurn(at + 1)}
    />
  </nav>
)
