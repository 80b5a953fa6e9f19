/*
 * Holds the search, the kitchen notice, the view filter and the pager above the tables. They share
 * one query on the board: each control asks for a changed part of it, and the answer comes back as
 * rows, page count and summary. The search field's ref comes from outside, so focus can be led
 * back to it after a click.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import type { RefObject } from 'react'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { KitchenNotice } from './KitchenNotice'
import type { Board } from './use-board'

type Props = {
  board: Board
  field: RefObject<HTMLInputElement | null>
  /** The kitchen gets tickets from this shop's tills. */
  cooks: boolean
  /** Other tables are looked for: the chosen one may not be among them. */
  onAnother(): void
}

/** Which of the room's tables are shown, and beside the search what the room waits for. */
export function BoardTools({ board, field, cooks, onAnother }: Props) {
  // Before the first answer there is no summary and no rows: the counts show 0 and the kitchen
  // notice gets an empty list.
  const { query, ask, found, rows = [], pages } = board
  const summary = found?.summary
  /** The next key is a table's number, or goes to one. */
  function show(part: Partial<typeof query>) {
    // Focus and selection follow the request, so the next typed key replaces the old search text
    // instead of adding to it.
    ask(part)
    field.current?.focus()
    field.current?.select()
  }
  // The literal types from "as const" let the chosen value be passed on as the query's view.
  const views = [
    { value: 'all', text: 'Todas', count: summary?.total },
    { value: 'open', text: 'Em atendimento', count: summary?.occupied },
    { value: 'free', text: 'Livres', count: summary?.available },
    { value: 'app', text: 'Pelo aplicativo', count: summary?.androidOpen },
  ] as const
  // Without kitchen tickets the notice gets no rows but can still show a loading error. The
  // pager's number is capped: page 5 of a list that shrank to 3 reads "3 de 3", with the next
  // button disabled. Turning pages does not call onAnother, unlike searching and filtering.
  return (
    <>
      <SearchInput
        ref={field}
        label="Buscar mesa, número ou cliente"
        placeholder="Mesa, número ou cliente"
        shortcut="Ctrl+F"
        value={query.search}
        onChange={text => {
          onAnother()
          ask({ search: text })
          // A cleared search may come from a click elsewhere in the control, so the focus is put
          // back for the next one.
          if (!text) field.current?.focus()
        }}
      />
      <KitchenNotice
        error={board.error}
        stale={found !== undefined}
        onRetry={() => board.load()}
        rows={cooks ? rows : []}
      />
      <Segmented
        label="Filtrar mesas"
        value={query.view}
        onChange={view => {
          // Told before the new view is asked for, as with the search.
          onAnother()
          show({ view })
        }}
        choices={views.map(({ value, text, count }) => ({
          value,
          label: (
            <>
              {text}
              <small>{count ?? 0}</small>
            </>
          ),
        }))}
      />
      <div className="pager">
        <IconButton
          icon={ChevronLeft}
          label="Página anterior"
          disabled={query.page <= 1}
          onClick={() => show({ page: query.page - 1 })}
        />
        {Math.min(query.page, pages)} de {pages}
        <IconButton
          icon={ChevronRight}
          label="Próxima página"
          disabled={query.page >= pages}
          onClick={() => show({ page: query.page + 1 })}
        />
      </div>
    </>
  )
}
