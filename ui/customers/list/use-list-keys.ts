import { type RefObject, useEffect, useRef } from 'react'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { typingPlaces } from '../../shell/tables/focus'

/** The keys of a long list: to its search, to the step in the corner, and for what is ticked. */
export function useListKeys(to: {
  search: RefObject<HTMLInputElement | null>
  next: RefObject<HTMLElement | null>
  onAll(): void
  onClear(): void
  onDelete(): void
}): void {
  const latest = useRef(to)
  latest.current = to
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      // Enter on a line of the list chooses it, with Ctrl too: the corner is pressed all the same.
      const done = event.defaultPrevented && !event.ctrlKey
      if (done || event.altKey || event.metaKey || isBlockingUiOpen()) return
      const { search, next, onAll, onClear, onDelete } = latest.current
      const typing =
        event.target instanceof Element && event.target.matches(`:is(${typingPlaces}):not([type="checkbox"])`)
      const key = event.key.toLowerCase()
      const step = event.ctrlKey
        ? {
            f: () => {
              search.current?.focus()
              search.current?.select()
            },
            enter: () => !event.repeat && next.current?.click(),
            a: typing ? undefined : onAll,
          }[key]
        : typing
          ? undefined
          : { escape: onClear, delete: onDelete }[key]
      if (!step) return
      event.preventDefault()
      step()
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [])
}
