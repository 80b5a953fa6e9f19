import { type RefObject, useEffect } from 'react'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'

/**
 * Behind a dialog the focus goes back to what opened it. Where that has left the list, as whatever was paid does, the next
 * key belongs to the search: it is for the next customer.
 */
export function useSearchBehind(dialog: unknown, search: RefObject<HTMLInputElement | null>): void {
  const isOpen = !!dialog
  useEffect(() => {
    if (isOpen) return
    // The dialog gives its focus back first.
    const frame = requestAnimationFrame(() => {
      if (document.activeElement !== document.body || isBlockingUiOpen()) return
      search.current?.focus()
      search.current?.select()
    })
    return () => cancelAnimationFrame(frame)
  }, [isOpen, search])
}
