import { type RefObject, useEffect, useState } from 'react'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { usePageEvent } from '../../shell/page-events'
import type { ProductList } from './use-product-list'

const typingPauseMs = 180

/** Searches while one types; Enter searches at once, Escape begins anew. */
export function ProductSearch({ list, field }: { list: ProductList; field: RefObject<HTMLInputElement | null> }) {
  const applied = list.query.search
  const [text, setText] = useState(applied)
  const [known, setKnown] = useState(applied)
  // The list was asked for something else, as by the button that clears every filter.
  if (known !== applied) {
    setKnown(applied)
    if (text.trim() !== applied) setText(applied)
  }
  const pending = text.trim() !== applied

  const { ask } = list
  useEffect(() => {
    if (!pending) return
    const timer = setTimeout(() => ask({ search: text.trim() }), typingPauseMs)
    return () => clearTimeout(timer)
  }, [text, pending, ask])

  usePageEvent<{ actionId?: string } | undefined>('quorvo:shortcut-action', action => {
    if (action?.actionId !== 'focus_catalog_search') return
    field.current?.focus()
    field.current?.select()
  })

  return (
    <SearchInput
      ref={field}
      label="Pesquisar produtos"
      placeholder="Código, barras, nome, preço ou categoria..."
      title="Busca automática • pressione Esc para limpar"
      clearLabel="Limpar pesquisa"
      value={text}
      onChange={value => {
        setText(value)
        if (value) return
        ask({ search: '' })
        field.current?.focus()
      }}
      onKeyDown={event => {
        if (event.key === 'Enter') {
          event.preventDefault()
          ask({ search: text.trim() })
        }
        if (event.key === 'Escape' && text) {
          event.preventDefault()
          event.stopPropagation()
          setText('')
          ask({ search: '' })
        }
      }}
    />
  )
}
