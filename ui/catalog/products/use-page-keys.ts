import { useEffect, useRef } from 'react'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { typingPlaces } from '../../shell/tables/focus'

/** Alt with an arrow goes to the next page, wherever the focus is but in a field. */
export function usePageKeys(page: number, pages: number, go: (page: number) => void): void {
  const latest = useRef({ page, pages, go })
  latest.current = { page, pages, go }
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const step = event.altKey ? { ArrowLeft: -1, ArrowRight: 1 }[event.key] : undefined
      const { page, pages, go } = latest.current
      const next = page + (step ?? 0)
      if (!step || next < 1 || next > pages || isBlockingUiOpen()) return
      // Whoever ticks products goes on to the next page from their box.
      if (event.target instanceof Element && event.target.matches(`:is(${typingPlaces}):not([type="checkbox"])`)) return
      event.preventDefault()
      go(next)
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [])
}
