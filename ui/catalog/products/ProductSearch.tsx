import { type ReactNode, type RefObject, useEffect, useState } from 'react'
import { useEarlyEnter } from '../../shell/kit/choices/use-early-enter'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { useLeadOn } from '../../shell/kit/lists/use-lead-on'
import { usePageEvent } from '../../shell/page-events'
import { useFirstFocus } from '../../shell/words/use-search-focus'
import type { ProductList } from './use-product-list'

const typingPauseMs = 180
/** Behind a code the next one may be read into the same field. */
const code = /^\S*\d\S*$/

/**
 * Searches while one types. Enter searches at once, and leads on to the first line as the arrow does; Escape begins anew.
 * Other tools stand beside it.
 */
export function ProductSearch({
  list,
  field,
  children,
}: {
  list: ProductList
  field: RefObject<HTMLInputElement | null>
  children: ReactNode
}) {
  const { ask } = list
  useFirstFocus(field)
  const applied = list.query.search
  const [text, setText] = useState(applied)
  const [asked, setAsked] = useState(applied)
  // Another one than this field asked for something, as by the button that clears every filter.
  if (asked !== applied) {
    setAsked(applied)
    setText(applied)
  }
  const pending = text.trim() !== applied
  const searching = pending || list.loading
  const leadOn = useLeadOn(field, !searching)
  // A code that was found gives way to the next one that is typed; in one that was not, the slip is put right.
  const awaitCode = useEarlyEnter(searching, () => {
    if (list.total && document.activeElement === field.current) field.current?.select()
  })

  function search(typed: string) {
    // Together with the question: what is typed until its answer is drawn stays.
    setAsked(typed.trim())
    ask({ search: typed.trim() })
  }
  function clear() {
    setText('')
    if (applied) search('')
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each key begins the pause anew.
  useEffect(() => {
    if (!pending) return
    const timer = setTimeout(() => search(text), typingPauseMs)
    return () => clearTimeout(timer)
  }, [text, pending])

  usePageEvent<{ actionId?: string } | undefined>('quorvo:shortcut-action', action => {
    if (action?.actionId !== 'focus_catalog_search') return
    field.current?.focus()
    field.current?.select()
  })

  return (
    <>
      <header className="tools" data-tour="products-overview">
        <SearchInput
          ref={field}
          label="Pesquisar produtos"
          placeholder="Código, barras, nome, preço ou categoria..."
          title="Busca automática • Esc limpa • Alt + ← → muda a página"
          clearLabel="Limpar pesquisa"
          value={text}
          // Back from a product, the next key looks for another one.
          onFocus={event => event.target.select()}
          onChange={value => {
            leadOn(false)
            awaitCode(false)
            if (value) return setText(value)
            clear()
            field.current?.focus()
          }}
          onKeyDown={event => {
            if (event.key === 'Enter') {
              event.preventDefault()
              search(text)
              const isCode = code.test(text.trim())
              leadOn(!isCode)
              awaitCode(isCode)
            }
            if (event.key === 'ArrowDown') {
              event.preventDefault()
              leadOn()
            }
            if (event.key === 'Escape' && text) {
              event.preventDefault()
              event.stopPropagation()
              clear()
            }
          }}
        />
        {children}
      </header>
      {/* The foot of the list shows it; this one is read out. */}
      <p className="read-out" role="status">
        {pending
          ? 'Atualizando a pesquisa...'
          : list.loading
            ? 'Carregando produtos...'
            : `${list.total} produto(s) encontrado(s)`}
      </p>
    </>
  )
}
