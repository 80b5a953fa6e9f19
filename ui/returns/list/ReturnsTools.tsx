/*
 * Draws the toolbar over the lists and the tabs that switch between them. Search text and shelf
 * live in `list`: typing goes through `list.type`, which also returns to the first page, and a tab
 * goes through `list.show`. The other actions belong to the parent and arrive as callbacks, where
 * an undefined one takes its button away.
 */
import { Ellipsis, Plus, X } from 'lucide-react'
import type { RefObject } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import { useScreenOpen } from '../../shell/layout/shell'
import type { Returns, Shelf } from './use-returns'

/**
 * The order here is the order of the tabs. Each value is also a key of `list.rows`, from which the
 * tab takes its count, so a new shelf has to be added in both places.
 */
const shelves: readonly [Shelf, string][] = [
  ['containers', 'Vasilhames'],
  ['history', 'Histórico'],
  ['quarantine', 'Quarentena'],
]

/** What is looked for, and in which of the lists. */
export function ReturnsTools({
  list,
  field,
  onWhole,
  onTakeBack,
  onAdjust,
}: {
  /**
   * The same object that feeds the table, so a change made here shows there at once.
   */
  list: Returns
  field: RefObject<HTMLInputElement | null>
  /** Where a link has narrowed the lists: back to all of them. */
  onWhole: (() => void) | undefined
  /** Missing while the corner does it. */
  onTakeBack: (() => void) | undefined
  onAdjust(): void
}) {
  const navigate = useNavigate()
  // The entry exists only where the reports screen is open; otherwise the menu holds the stock
  // adjustment alone.
  const reports = useScreenOpen('/relatorios')
    ? [{ label: 'Relatórios', onPress: () => navigate('/relatorios?type=returns') }]
    : []
  // A tab's count covers its whole loaded list, not the page in view: 45 rows read 45 though 20
  // are shown. It is blank until the data arrives, and an empty list then reads 0.
  return (
    <>
      <header className="tools">
        <ListSearch
          field={field}
          label="Pesquisar devoluções"
          placeholder="Cliente, produto, venda ou devolução"
          clearLabel="Limpar pesquisa"
          value={list.search}
          onChange={list.type}
          answered={list.answered}
        />
        {onWhole && (
          <fieldset className="tabs" aria-label="Filtros">
            <button type="button" aria-pressed title="Mostrar devoluções de todos os clientes" onClick={onWhole}>
              Limpar vínculo
              <Icon of={X} />
            </button>
          </fieldset>
        )}
        {onTakeBack && (
          <Button icon={Plus} title="Devolver produtos da venda" onClick={onTakeBack}>
            Devolver
          </Button>
        )}
        <PopupMenu
          icon={Ellipsis}
          label="Ajuste de estoque e relatórios"
          items={[
            {
              label: 'Ajuste de estoque',
              small: 'Devolução ou perda sem crédito',
              onPress: onAdjust,
            },
            ...reports,
          ]}
        />
      </header>
      <Tabs
        label="Devoluções"
        value={list.shelf}
        onChange={list.show}
        tabs={shelves.map(([value, name]) => ({
          value,
          label: (
            <>
              {name}
              <small>{list.rows[value]?.length ?? ''}</small>
            </>
          ),
        }))}
      />
    </>
  )
}
