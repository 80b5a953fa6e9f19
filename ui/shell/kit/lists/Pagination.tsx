/*
 * Draws the page controls below a list and reports what was pressed; it keeps no state, so the
 * caller has to pass the new page or size back in. Incoming numbers are first brought into range,
 * and the texts, buttons and callbacks use only those cleaned values.
 */
import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight } from 'lucide-react'
import { IconButton } from '../buttons/IconButton'
import { gap, paginationPages } from './pagination-pages'

/**
 * Shared with the page size filter, so a change here shows in both; the order is that of the
 * options.
 */
export const usualSizes = [10, 20, 50, 100]

export type PaginationProps = {
  page: number
  pages: number
  total: number
  pageSize: number
  onPage(page: number): void
  onSize?(size: number): void
  /** Those to choose from. */
  sizes?: readonly number[]
  loading?: boolean
}

export function Pagination(props: PaginationProps) {
  const { onPage, onSize, sizes = usualSizes, loading = false } = props
  // Zero and NaN both become 1, so an empty list still reads as page 1 of 1.
  const pages = Math.max(1, props.pages || 1)
  // Needs the corrected number of pages: page 20 of 14 becomes 14, and page 0 becomes 1.
  const page = Math.max(1, Math.min(pages, props.page || 1))
  const total = Math.max(0, props.total || 0)
  // A size outside the choices is kept and added as a last option, so the select can show it.
  const size = Math.max(1, props.pageSize || 20)
  // With 268 records at 20 a page, page 14 runs from 13 * 20 + 1 = 261 to 268, since the total
  // caps 280. Without records both ends are 0.
  const first = total ? (page - 1) * size + 1 : 0
  const last = total ? Math.min(total, page * size) : 0
  // These also keep the callbacks in range: the back button cannot ask for page 0, nor the forward
  // one for a page past the last.
  const atStart = loading || page === 1
  const atEnd = loading || page === pages

  return (
    <nav
      className={loading ? 'pagination pagination-complete is-loading' : 'pagination pagination-complete'}
      aria-label="Paginação"
      data-many={pages > 3 || undefined}
    >
      <p className="two" aria-busy={loading || undefined}>
        <strong>
          Página {page} de {pages}
        </strong>
        <small className="quiet">
          {first}–{last} de {total}
          <span className="of-what"> registro(s)</span>
        </small>
      </p>
      <small className="quiet" role="status">
        {loading && 'Atualizando…'}
      </small>
      {onSize && (
        <>
          Por página
          <select
            className="input"
            aria-label="Registros por página"
            title="Registros por página"
            value={size}
            disabled={loading}
            onChange={event => onSize(Number(event.target.value))}
          >
            {(sizes.includes(size) ? sizes : [...sizes, size]).map(choice => (
              <option key={choice}>{choice}</option>
            ))}
          </select>
        </>
      )}
      <IconButton icon={ChevronsLeft} label="Primeira página" disabled={atStart} onClick={() => onPage(1)} />
      <IconButton icon={ChevronLeft} label="Página anterior" disabled={atStart} onClick={() => onPage(page - 1)} />
      {paginationPages(page, pages).map((number, at) =>
        number === gap ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a gap is known by its place alone.
          <span key={`gap-${at}`}>{gap}</span>
        ) : (
          <button
            key={number}
            type="button"
            className="icon-btn"
            aria-label={`Página ${number}`}
            aria-current={number === page ? 'page' : undefined}
            disabled={loading}
            onClick={() => onPage(number)}
          >
            {number}
          </button>
        ),
      )}
      <IconButton icon={ChevronRight} label="Próxima página" disabled={atEnd} onClick={() => onPage(page + 1)} />
      <IconButton icon={ChevronsRight} label="Última página" disabled={atEnd} onClick={() => onPage(pages)} />
    </nav>
  )
}
