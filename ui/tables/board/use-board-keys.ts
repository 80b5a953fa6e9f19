import { type RefObject, useEffect, useRef } from 'react'
import type { BoardTable } from '../../../main/tables/board/list'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { normalizeShortcut, shortcutFromEvent } from '../../shell/shortcuts/key-text'
import { useScreenAction } from '../../shell/shortcuts/screen-actions'
import { typingPlaces } from '../../shell/words/focus'

type BoardKeys = {
  places: RefObject<HTMLElement | null>
  search: RefObject<HTMLInputElement | null>
  rows: readonly BoardTable[]
  chosen: number | undefined
  payKey: string | undefined
  onChoose(table: BoardTable): void
  onOpen(): void
  onPay(): void
  turn: { page: number; pages: number; go(page: number): void }
}

/** Arrows go from table to table, Enter opens the chosen one, and the till's own key charges it. */
export function useBoardKeys(keys: BoardKeys): void {
  const latest = useRef(keys)
  latest.current = keys
  useScreenAction('finish_sale', () => latest.current.onPay())
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const step = stepOf(latest.current, event)
      if (!step) return
      event.preventDefault()
      event.stopPropagation()
      if (!event.repeat || event.key.startsWith('Arrow')) step()
    }
    window.addEventListener('keydown', onKey, true)
    return () => window.removeEventListener('keydown', onKey, true)
  }, [])
}

function stepOf({ places, search, rows, chosen, payKey, turn, ...keys }: BoardKeys, event: KeyboardEvent) {
  const room = places.current?.closest('.tables-screen')
  const { target } = event
  // In a dialog over the board its own keys count.
  const inDialog = target instanceof Element && target.closest('.modal')
  if (!room || (inDialog ? !inDialog.contains(room) : isBlockingUiOpen() && !room.closest('.modal'))) return undefined
  if (room.querySelector('.modal')) return undefined
  // Over the till the program's own keys rest.
  if (payKey && inDialog && shortcutFromEvent(event) === normalizeShortcut(payKey)) return keys.onPay
  if (event.ctrlKey && event.key.toLowerCase() === 'f')
    return () => {
      search.current?.focus()
      search.current?.select()
    }
  if (event.ctrlKey || event.altKey || event.metaKey) return undefined
  const inSearch = target === search.current
  const typing = target instanceof Element && target.matches(typingPlaces) && !inSearch
  const onButton = target instanceof Element && target.closest('button, a, summary, [role="menu"]')
  if (typing || (onButton && !onButton.matches('.place'))) return undefined
  const at = rows.findIndex(({ id }) => id === chosen)
  if (event.key === 'Enter') {
    if (at >= 0) return keys.onOpen
    // Typed "7" and Enter: the first one found, to be seen before it is opened.
    return rows[0] && (() => choose(0))
  }
  const columns = places.current ? getComputedStyle(places.current).gridTemplateColumns.split(' ').length : 1
  const steps: Record<string, number> = { ArrowUp: -columns, ArrowDown: columns }
  if (!inSearch) Object.assign(steps, { ArrowLeft: -1, ArrowRight: 1 })
  const by = steps[event.key]
  if (by === undefined || !rows.length) return undefined
  const to = at < 0 ? 0 : at + by
  if (to >= 0 && to < rows.length) return () => choose(to)
  const page = turn.page + Math.sign(by)
  return page >= 1 && page <= turn.pages ? () => turn.go(page) : () => {}

  function choose(index: number): void {
    const table = rows[index]!
    keys.onChoose(table)
    places.current?.querySelector<HTMLElement>(`[data-table="${table.id}"]`)?.focus()
  }
}
