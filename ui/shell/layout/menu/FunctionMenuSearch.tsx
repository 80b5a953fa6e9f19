import { X } from 'lucide-react'
import { Fragment, useEffect, useRef, useState } from 'react'
import { NavLink, useNavigate } from 'react-router'
import { Button } from '../../kit/buttons/Button'
import { Icon } from '../../kit/buttons/Icon'
import { IconButton } from '../../kit/buttons/IconButton'
import { SearchInput } from '../../kit/fields/SearchInput'
import { type MenuRow, searchMenuRows } from './menu'

const tabStops = 'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), [tabindex="0"]'

/** All functions that the operator may open, with a search. Stands in the side panel (`.drawer`) of the layout. */
export function FunctionMenuSearch({
  items,
  open,
  onClose,
}: {
  items: readonly MenuRow[]
  open: boolean
  onClose(): void
}) {
  const [query, setQuery] = useState('')
  const field = useRef<HTMLInputElement>(null)
  const navigate = useNavigate()
  const close = useRef(onClose)
  close.current = onClose

  useEffect(() => {
    if (!open) return
    const before = document.activeElement
    const screen = location.hash
    setQuery('')
    const focus = () => field.current?.focus({ preventScroll: true })
    focus()
    // Once more, after whatever opened the panel has settled.
    const timer = setTimeout(focus, 100)
    const onKey = (event: KeyboardEvent) => {
      if (event.key === 'Escape') {
        event.preventDefault()
        event.stopImmediatePropagation()
        close.current()
      }
      if (event.key === 'Tab') cycle(event, field.current)
    }
    window.addEventListener('keydown', onKey, true)
    return () => {
      clearTimeout(timer)
      window.removeEventListener('keydown', onKey, true)
      // Another screen has a place of its own for the next key.
      if (screen !== location.hash) return
      if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true })
    }
  }, [open])

  const found = searchMenuRows(items, query)
  const sectionOf = (row: MenuRow) => row.section || 'Menu'
  const searching = query.trim() !== ''

  return (
    <>
      <header>
        <SearchInput
          ref={field}
          label="Buscar uma função"
          placeholder="Ex.: vendas, estoque, relatórios…"
          clearLabel="Limpar pesquisa"
          value={query}
          onChange={setQuery}
          onKeyDown={event => {
            if (event.key !== 'Enter' || found.length !== 1) return
            event.preventDefault()
            onClose()
            navigate(found[0]!.route)
          }}
        />
        <IconButton icon={X} label="Fechar menu" onClick={onClose} />
      </header>
      <small className="quiet">
        <span role="status">
          {searching ? `${found.length} função(ões) encontrada(s)` : 'Todas as funções disponíveis para seu acesso'}
        </span>
        {' • '}
        Role o menu para ver todas as funções&nbsp;↓
      </small>
      <nav className="menu" aria-label="Todas as funções disponíveis">
        {[...new Set(found.map(sectionOf))].map(section => (
          <Fragment key={section}>
            <h3>{section}</h3>
            {found
              .filter(row => sectionOf(row) === section)
              .map(({ route, label, Icon: icon }) => (
                <NavLink key={route} to={route} end={route === '/'} title={label} onClick={onClose}>
                  <Icon of={icon} />
                  {label}
                </NavLink>
              ))}
          </Fragment>
        ))}
        {found.length === 0 && (
          <div className="empty">
            <b>Nenhuma função encontrada</b>
            <p>Tente outro nome ou limpe a pesquisa.</p>
            <Button onClick={() => setQuery('')}>Mostrar todas</Button>
          </div>
        )}
      </nav>
    </>
  )
}

/** Tab stays in the side panel, and comes back into it from outside. */
function cycle(event: KeyboardEvent, field: HTMLElement | null) {
  const panel = field?.closest('.drawer, aside')
  if (!panel) return
  const stops = [...panel.querySelectorAll<HTMLElement>(tabStops)].filter(stop => stop.getClientRects().length > 0)
  const at = stops.indexOf(document.activeElement as HTMLElement)
  const onEdge = at === (event.shiftKey ? 0 : stops.length - 1)
  if (at !== -1 && !onEdge) return
  event.preventDefault()
  event.stopImmediatePropagation()
  stops.at(event.shiftKey ? -1 : 0)?.focus()
}
