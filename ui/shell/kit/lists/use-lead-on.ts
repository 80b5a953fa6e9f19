import type { RefObject } from 'react'
import { useEarlyEnter } from '../choices/use-early-enter'

/**
 * From the search to the first line found, or to what can be done where there is none, as soon as the list shows what was
 * looked for last (`answered`). Typing on takes it back.
 */
export function useLeadOn(field: RefObject<HTMLInputElement | null>, answered: boolean): (on?: boolean) => void {
  const wait = useEarlyEnter(!answered, () => {
    // Somebody who went elsewhere meanwhile stays there.
    if (document.activeElement !== field.current) return
    field.current
      ?.closest('.listing')
      ?.querySelector<HTMLElement>(
        ':scope > :is(.rows, .cards) :is(tbody > tr[tabindex], [data-card]), :scope > .empty > .btn',
      )
      ?.focus()
  })
  return (on = true) => wait(on)
}
