import '../../../../assets/styles/office.css'
import { Plus, RefreshCw } from 'lucide-react'
import { type ReactNode, type Ref, useRef, useState } from 'react'
import type { Page } from '../../../../main/frame/paging'
import type { Listed } from '../../../../ui/service-orders/use-listed'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useAtHost } from '../../../../ui/shell/layout/use-at-host'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { Records } from './use-records'

/** Records that one works on all day: they are looked for, one stands beside the list, and opens in its editor. */
export function RecordsScreen<Row extends Listed, Found>({
  records,
  page,
  search: { label, placeholder },
  count,
  add,
  saved,
  children,
  resting,
  beside,
  editor,
}: {
  records: Records<Row, Found>
  /** The page that the keys turn. */
  page: Page<Row> | undefined
  search: { label: string; placeholder: string }
  /** What was found, in words. */
  count: string | undefined
  /** How a new one begins: "Abrir garantia". */
  add: string
  /** What is said after each save. */
  saved: string
  /** The list itself. */
  children(open: (row: Row) => void): ReactNode
  /** The column as long as nothing is chosen. */
  resting: ReactNode
  /** The chosen one, with its step in the corner. */
  beside(row: Row, corner: Ref<HTMLButtonElement>, open: () => void): ReactNode
  /** Without a row for a new one. A save may answer the record that is to be chosen then. */
  editor(row: Row | undefined, onSaved: (row?: Row) => void, onClose: () => void): ReactNode
}) {
  const { query, ask, found, chosen, choose, refresh, busy, error } = records
  const [edited, edit] = useState<{ row?: Row }>()
  const field = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search: field,
    next: corner,
    onClear: () => choose(undefined),
    turn: { page: page?.page ?? query.page, pages: page?.pages ?? 1, go: page => ask({ page }) },
  })
  useSearchFocus([found, chosen, edited], field)
  const atHost = useAtHost('Novos registros são abertos no computador Host.')
  const begin = () => atHost(() => edit({}))
  const open = (row: Row) => edit({ row })
  const close = () => edit(undefined)

  function onSaved(row?: Row) {
    notify(saved)
    if (row) choose(row)
    close()
    refresh()
  }

  return (
    <main className="split office">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={field}
            label={label}
            placeholder={placeholder}
            value={query.query}
            onChange={query => ask({ query })}
            answered={records.answered}
          />
          <small className="quiet" role="status">
            {count}
          </small>
          {chosen && (
            <Button icon={Plus} aria-label={add} onClick={begin}>
              <span data-extra>{add}</span>
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={busy} onClick={refresh} />
        </header>
        {!found && error ? <RequestFailed error={error} onRetry={refresh} /> : children(open)}
      </div>
      {chosen ? (
        beside(chosen, corner, () => open(chosen))
      ) : (
        <>
          {resting}
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={begin}>
            {add}
          </NextStep>
        </>
      )}
      {edited && editor(edited.row, onSaved, close)}
    </main>
  )
}
