/*
 * Holds the search field, the add button, the menu of occasional tools and the switch between the
 * recommended and the manual list. It keeps no state: search and tab come from the list, and each
 * change goes back through look with just the part that changed.
 */
import { Ellipsis, Plus } from 'lucide-react'
import type { RefObject } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import type { PurchaseList } from './use-purchase-list'

/** What is looked for, in which of the two lists, and what is done now and then. */
export function ListTools({
  list,
  field,
  onAdd,
  tools,
}: {
  list: PurchaseList
  field: RefObject<HTMLInputElement | null>
  /**
   * Left out where the list is locked, and the button then isn't drawn at all.
   */
  onAdd?(): void
  /**
   * Built by the screen, which has already dropped or disabled what can't be used at the moment.
   */
  tools: readonly MenuItem[]
}) {
  const { data, tab, search, look } = list
  // A count of 0 is shown as 0; the dash stands for a count not known yet, as before the first
  // load.
  const label = (words: string, count: number | undefined) => (
    <>
      {words} <small>{count ?? '—'}</small>
    </>
  )
  return (
    <>
      <header className="tools">
        <ListSearch
          field={field}
          label="Buscar na lista de compras"
          placeholder="Buscar produto, código ou fornecedor..."
          value={search}
          onChange={search => look({ search })}
          answered={!list.loading}
        />
        {onAdd && (
          <Button icon={Plus} aria-label="Adicionar produto" title="Adicionar produto" onClick={onAdd}>
            <span data-extra>Adicionar produto</span>
          </Button>
        )}
        <PopupMenu icon={Ellipsis} label="Recalcular, imprimir e limpar" items={tools} />
      </header>
      <Segmented
        label="Listas"
        value={tab}
        choices={[
          { value: 'recommended', label: label('Recomendados pelo estoque', data?.recommendedItems) },
          { value: 'manual', label: label('Minha própria lista', data?.manualItems) },
        ]}
        onChange={tab => look({ tab })}
      />
    </>
  )
}
