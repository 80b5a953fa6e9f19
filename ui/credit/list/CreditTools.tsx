import { Ellipsis, Plus, Search, X } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import { PageSizeField } from '../../shell/kit/lists/PageSizeField'
import { SetFilters } from '../../shell/kit/lists/SetFilters'
import { activeFilters, sourceChoices, statusChoices } from './query'
import type { CreditList } from './use-credit-list'

/** Which installments are listed: words, whose they are, and all else behind one button. */
export function CreditTools({
  list,
  field,
  customer,
  onEverybody,
  onNew,
  tools,
}: {
  list: CreditList
  field: RefObject<HTMLInputElement | null>
  /** Whose installments they are, where they are only one customer's. */
  customer: string
  onEverybody(): void
  /** Missing while the corner does it. */
  onNew: (() => void) | undefined
  tools: readonly MenuItem[]
}) {
  const [open, setOpen] = useState(false)
  const { query, typed, type, ask, answered } = list
  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Pesquisar fiados"
        placeholder="Cliente, WhatsApp, venda ou recibo..."
        clearLabel="Limpar pesquisa"
        value={typed}
        // Emptied, it asks for everything again.
        onChange={text => (text || !query.search ? type(text) : ask({ search: '' }))}
        answered={answered}
        onGo={ask}
      />
      <IconButton icon={Search} label="Pesquisar" onClick={() => ask()} />
      <fieldset className="tabs" aria-label="Filtros">
        {customer && (
          <button type="button" aria-pressed title="Mostrar fiados de todos os clientes" onClick={onEverybody}>
            {customer}
            <Icon of={X} />
          </button>
        )}
        <SetFilters of={activeFilters(query)} onChange={ask} />
      </fieldset>
      <PopupPanel label="Filtros" name="Filtros de fiados" className="credit-filters" open={open} onOpen={setOpen}>
        <Filters of={list} />
      </PopupPanel>
      {onNew && <IconButton icon={Plus} label="Lançar valor no fiado" onClick={onNew} />}
      <PopupMenu icon={Ellipsis} label="Atualizar, carnê e juros por atraso" items={tools} />
    </header>
  )
}

/** The list follows while they are open. */
const Filters = ({ of: { query, ask, pageSize, turn } }: { of: CreditList }) => (
  <div className="fields">
    <ChoiceField label="Situação" value={query.status} choices={statusChoices} onChange={status => ask({ status })} />
    <ChoiceField label="Origem" value={query.source} choices={sourceChoices} onChange={source => ask({ source })} />
    <PageSizeField value={pageSize} onChange={pageSize => turn({ pageSize })} />
  </div>
)
