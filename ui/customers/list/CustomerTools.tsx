import { Ellipsis, Plus, X } from 'lucide-react'
import type { RefObject } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { FilterPanel } from './FilterPanel'
import { activeFilters } from './query'
import type { CustomerList } from './use-customer-list'

/** Who is looked for: words, the filters that are set, and all others behind one button. */
export function CustomerTools({
  list,
  field,
  onFound,
  onNew,
  tools,
}: {
  list: CustomerList
  field: RefObject<HTMLInputElement | null>
  /** On to who was found. */
  onFound(): void
  onNew?(): void
  tools: readonly MenuItem[]
}) {
  const { query, ask, load, loading } = list

  async function searchAndGo() {
    await load()
    // Somebody who types on, or went elsewhere meanwhile, stays there.
    const stays = field.current?.value === query.search && document.activeElement === field.current
    if (stays) requestAnimationFrame(onFound)
  }

  return (
    <header className="tools">
      <SearchInput
        ref={field}
        autoFocus
        label="Pesquisar clientes"
        placeholder="Código, nome, CPF/CNPJ, telefone, e-mail ou tag..."
        shortcut="Ctrl+F"
        clearLabel="Limpar pesquisa"
        value={query.search}
        onChange={search => {
          ask({ search })
          if (!search) field.current?.focus()
        }}
        onKeyDown={event => {
          if (event.ctrlKey || event.altKey) return
          if (event.key === 'Enter' && loading) searchAndGo()
          else if (event.key === 'Enter' || event.key === 'ArrowDown') onFound()
          else if (event.key === 'Escape' && query.search) {
            event.stopPropagation()
            ask({ search: '' })
          } else return
          event.preventDefault()
        }}
      />
      <fieldset className="tabs" aria-label="Filtros">
        {activeFilters(query).map(({ words, without }) => (
          <button
            key={words}
            type="button"
            aria-pressed
            title="Tirar este filtro"
            onClick={() => {
              ask(without)
              field.current?.focus()
            }}
          >
            {words}
            <Icon of={X} />
          </button>
        ))}
      </fieldset>
      <FilterPanel list={list} />
      {onNew && (
        <Button icon={Plus} aria-label="Novo cliente" title="Novo cliente" onClick={onNew}>
          <span data-extra>Novo cliente</span>
        </Button>
      )}
      <PopupMenu icon={Ellipsis} label="Importar, exportar e excluir" items={tools} />
    </header>
  )
}
