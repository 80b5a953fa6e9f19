import { Button } from '../../shell/kit/buttons/Button'

/** From page to page of a history that is there already. One page needs none. */
export function Pager({
  name,
  page,
  pages,
  onPage,
}: {
  name: string
  page: number
  pages: number
  onPage(page: number): void
}) {
  if (pages <= 1) return null
  return (
    <nav className="pages" aria-label={name}>
      <Button look="ghost" disabled={page <= 1} onClick={() => onPage(page - 1)}>
        Anterior
      </Button>
      <span className="quiet">
        {name} • página {page} de {pages}
      </span>
      <Button look="ghost" disabled={page >= pages} onClick={() => onPage(page + 1)}>
        Próxima
      </Button>
    </nav>
  )
}

/** A page of what is there; one that no longer exists is the last. */
export function pageOf<Entry>(entries: readonly Entry[], wanted: number, size: number) {
  const pages = Math.max(1, Math.ceil(entries.length / size))
  const page = Math.min(wanted, pages)
  return { page, pages, entries: entries.slice((page - 1) * size, page * size) }
}
