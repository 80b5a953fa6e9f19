/*
 * Holds the controls above the list: search, status filter, a new order and the menu of parts.
 * Search text and status are not kept here but read from the query of `screen.list` and changed
 * through `ask`, so a press in Counts shows up in this filter as well. The only state of its own
 * is whether the status menu is open.
 */
import { Plus } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { orderStates } from '../../common/states'
import type { OrderStatus } from '../../main/records'
import { PartsMenu } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'

/**
 * The empty status comes first and means no filter, as in Counts. The label of the menu is looked
 * up here with `!`, so the status in the query must be '' or a key of `orderStates`; any other
 * value would break the rendering.
 */
const choices = [['', 'Todas as situações'], ...Object.entries(orderStates)] as [OrderStatus | '', string][]

/** Which orders are listed, and what leads elsewhere. */
export function OrdersTools({
  screen,
  field,
  onNew,
}: {
  screen: Deliveries
  /**
   * Made by OrdersPart, which uses the same ref for its keys and for the focus.
   */
  field: RefObject<HTMLInputElement | null>
  /** Missing while the corner does it. */
  onNew: (() => void) | undefined
}) {
  // `loading` also tells the search field whether its text has been answered yet.
  const { query, ask, loading } = screen.list
  const [open, setOpen] = useState(false)
  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Buscar pedidos por cliente, telefone ou número"
        placeholder="Buscar por cliente, telefone ou pedido"
        value={query.search}
        onChange={search => {
          // Whoever looks for somebody else, and is faster than the answer, must not charge the former one.
          screen.choose(undefined)
          ask({ search })
        }}
        answered={!loading}
        onGo={screen.list.load}
      />
      <PopupPanel
        label={choices.find(([status]) => status === query.status)![1]}
        name="Situação dos pedidos"
        className="menu"
        open={open}
        onOpen={setOpen}
      >
        {choices.map(([status, label]) => (
          <MenuEntry
            key={status}
            aria-pressed={status === query.status}
            onClick={() => {
              // Unlike the search, this does not close the chosen order itself. The menu is
              // controlled by `open`, so it has to be closed here after a choice.
              ask({ status })
              setOpen(false)
            }}
          >
            {label}
          </MenuEntry>
        ))}
      </PopupPanel>
      {onNew && (
        <Button icon={Plus} aria-label="Novo pedido" disabled={screen.busy !== ''} onClick={onNew}>
          <span data-extra>Novo pedido</span>
        </Button>
      )}
      <PartsMenu screen={screen} />
    </header>
  )
}
