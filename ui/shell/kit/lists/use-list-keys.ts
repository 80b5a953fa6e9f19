import { type KeyboardEvent as ReactKeyboardEvent, type RefObject, useEffect, useRef } from 'react'
import { isTypingPlace, openMenu } from '../../words/focus'
import { isBlockingUiOpen } from '../dialogs/blocking-ui'

type Pages = { page: number; pages: number; go(page: number): void }

export type ListKeys = {
  search?: RefObject<HTMLInputElement | null>
  /** The step in the corner. */
  next?: RefObject<HTMLElement | null>
  turn?: Pages
  onAll?(): void
  onClear?(): void
  onDelete?(): void
}

/** The keys of a long list: to its search, its pages and the step in the corner, and for what is chosen or ticked. */
export function useListKeys(keys: ListKeys): void {
  const latest = useRef(keys)
  latest.current = keys
  useEffect(() => {
    let pause: NodeJS.Timeout | undefined
    const onKey = (event: KeyboardEvent) => {
      clearTimeout(pause)
      if (isBlockingUiOpen()) return
      // What was typed until then is kept for the field. A scanner makes no pause.
      if (beginsSearch(event))
        pause = setTimeout(() => {
          // What was read may have led on already, to how many there are of it.
          if (document.activeElement === event.target && !isBlockingUiOpen()) toField(latest.current.search?.current)
        }, 40)
      const step = stepOf(latest.current, event)
      if (!step) return
      event.preventDefault()
      step()
    }
    window.addEventListener('keydown', onKey)
    return () => {
      clearTimeout(pause)
      window.removeEventListener('keydown', onKey)
    }
  }, [])
}

/** The same for a list in a dialog, which hears its keys itself. */
export function pressListKey(keys: ListKeys, event: ReactKeyboardEvent): void {
  const step = stepOf(keys, event)
  if (!step) return
  event.preventDefault()
  step()
}

/** Alt with an arrow goes to the next page. */
export const usePageKeys = (page: number, pages: number, go: Pages['go']): void =>
  useListKeys({ turn: { page, pages, go } })

/** A name or a number that is typed while a line still has the focus is looked for next: Enter would open that line. */
function beginsSearch({ key, ctrlKey, altKey, metaKey, target, defaultPrevented }: KeyboardEvent): boolean {
  const isFree = target instanceof Element && !isTypingPlace(target) && !target.closest(openMenu)
  return /^[\p{L}\d]$/u.test(key) && !ctrlKey && !altKey && !metaKey && !defaultPrevented && isFree
}

function stepOf({ search, next, turn, onAll, onClear, onDelete }: ListKeys, event: KeyboardEvent | ReactKeyboardEvent) {
  const { ctrlKey, altKey, metaKey, target } = event
  // Whoever ticks the lines of a list goes on from their box.
  const typing = isTypingPlace(target)
  const key = event.key.toLowerCase()
  if (metaKey) return undefined
  if (altKey) {
    const page = (turn?.page ?? 0) + ({ arrowleft: -1, arrowright: 1 }[key] ?? Number.NaN)
    // A new page may have taken the line that had the focus, which is then in the search.
    const onList = !typing || target === search?.current
    return turn && onList && page >= 1 && page <= turn.pages ? () => turn.go(page) : undefined
  }
  // Enter on a line of the list chooses it, with Ctrl too: the corner is pressed all the same.
  if (ctrlKey)
    return {
      f: search && (() => toField(search.current)),
      enter: next && (() => event.repeat || next.current?.click()),
      a: typing ? undefined : onAll,
    }[key]
  return typing || event.defaultPrevented ? undefined : { escape: onClear, delete: onDelete }[key]
}

function toField(field: HTMLInputElement | null | undefined): void {
  field?.focus()
  field?.select()
}
