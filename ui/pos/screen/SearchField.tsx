import { BookOpen, Search } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { setGrid } from '../cart/product-grid'
import { handleProductScan } from '../cart/scan'
import { searchFieldId } from '../focus-search'
import { pos, setPos, usePos } from '../state'

/** What was left there before another screen was looked at: the next key takes its place. */
function markLeft(field: HTMLInputElement | null): void {
  if (field?.value) field.select()
}

/** Where a scanner types, and whoever knows a code or a name. */
export function SearchField({ shortcut, onLookup }: { shortcut?: string; onLookup(): void }) {
  const search = usePos(state => state.search)
  const nextQuantity = usePos(state => state.nextQuantity)

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') setPos({ search: '', nextQuantity: 1 })
    // With a product chosen by the arrow keys, Enter is its.
    if (event.key !== 'Enter' || pos().grid.selected >= 0) return
    event.preventDefault()
    handleProductScan()
  }

  return (
    <div className="input">
      <Icon of={Search} />
      {nextQuantity > 1 && <span className="tag info">{nextQuantity.toLocaleString('pt-BR')}× próximo produto</span>}
      <input
        ref={markLeft}
        id={searchFieldId}
        placeholder="Código, código de barras ou nome"
        aria-label="Buscar produto"
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="search"
        // biome-ignore lint/a11y/noAutofocus: the first key of the day belongs to the first product.
        autoFocus
        value={search}
        onChange={event => {
          setPos({ search: event.target.value })
          if (pos().grid.selected >= 0) setGrid({ selected: -1 })
        }}
        onKeyDown={onKeyDown}
      />
      <Kbd>{shortcut}</Kbd>
      <IconButton icon={BookOpen} label="Consultar catálogo" onClick={onLookup} />
    </div>
  )
}
