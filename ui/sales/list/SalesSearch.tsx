import { type RefObject, useEffect, useRef, useState } from 'react'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import type { SalesList } from './use-sales-list'

/** Searches while one types; Enter searches at once and leads to the first sale found, Escape begins anew. */
export function SalesSearch({
  list: { filters, search, load, loading },
  field,
  onFound,
}: {
  list: SalesList
  field: RefObject<HTMLInputElement | null>
  onFound(): void
}) {
  const text = filters.search
  const [searches, setSearches] = useState(0)
  const go = useRef(onFound)
  go.current = onFound
  // An effect: by then the lines that were found are drawn.
  useEffect(() => {
    if (searches) go.current()
  }, [searches])

  async function goToFound() {
    if (loading) await load()
    // Somebody who types on, or went elsewhere meanwhile, stays there.
    if (field.current?.value === text && document.activeElement === field.current) setSearches(searches + 1)
  }

  return (
    <SearchInput
      ref={field}
      label="Pesquisar vendas"
      placeholder="Venda, cliente, CPF/CNPJ, pagamento ou chave fiscal..."
      shortcut="Ctrl+F"
      autoFocus
      value={text}
      onChange={value => {
        search(value)
        if (!value) field.current?.focus()
      }}
      onKeyDown={event => {
        if (event.ctrlKey || event.altKey) return
        if (event.key === 'Enter' || event.key === 'ArrowDown') goToFound()
        else if (event.key === 'Escape' && text) {
          event.stopPropagation()
          search('')
        } else return
        event.preventDefault()
      }}
    />
  )
}
