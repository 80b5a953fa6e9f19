/*
 * Passes what is typed to the list's query and moves the focus from the field to the first row
 * once the answer fits the query.
 */
import { type RefObject, useEffect, useState } from 'react'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import type { QuoteList } from './use-quote-list'

/** Searches while one types. Enter and the arrow lead on to the first quote found, Escape begins anew. */
export function QuoteSearch({
  list: { query, ask, answered },
  field,
}: {
  list: QuoteList
  field: RefObject<HTMLInputElement | null>
}) {
  // Set by Enter or the arrow and kept until the answer arrives, because the rows on screen may
  // still belong to an earlier search.
  const [going, go] = useState(false)
  useEffect(() => {
    if (!going || !answered) return
    go(false)
    // Somebody who went elsewhere meanwhile stays there.
    if (document.activeElement === field.current)
      document.querySelector<HTMLElement>('.rows.quotes tbody > tr[tabindex]')?.focus()
  }, [going, answered, field])

  return (
    <SearchInput
      ref={field}
      label="Buscar orçamento"
      shortcut="Ctrl+F"
      placeholder="Número, cliente ou assunto..."
      autoFocus
      value={query.search}
      onChange={search => {
        // Typing on calls off a jump that is still waiting.
        go(false)
        ask({ search })
        if (!search) field.current?.focus()
      }}
      onKeyDown={event => {
        if (event.ctrlKey || event.altKey) return
        if (event.key === 'Enter' || event.key === 'ArrowDown') go(true)
        else if (event.key === 'Escape' && query.search) {
          // Keeps the key from handlers further up while there is a text to clear; with an empty
          // field Escape passes through.
          event.stopPropagation()
          ask({ search: '' })
        } else return
        event.preventDefault()
      }}
    />
  )
}
