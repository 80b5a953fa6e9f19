import type { ReactNode } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'

/** From page to page, where nobody says how long one is. */
export const Pages = ({
  page,
  more,
  busy = false,
  onPage,
  children,
}: {
  page: number
  /** Another page follows. */
  more: boolean
  busy?: boolean
  onPage(page: number): void
  children: ReactNode
}) => (
  <nav className="marketplace-pages" aria-label="Paginação">
    <Button look="ghost" disabled={busy || page <= 1} onClick={() => onPage(page - 1)}>
      Anterior
    </Button>
    <small className="quiet">{children}</small>
    <Button look="ghost" disabled={busy || !more} onClick={() => onPage(page + 1)}>
      Próxima
    </Button>
  </nav>
)
