import { useEffect, useRef } from 'react'

export const isDocumentVisible = (): boolean => document.visibilityState !== 'hidden'

/** Asks at once and then again and again, as long as somebody can see the page. */
export function usePolling(run: () => unknown, everyMs: number): void {
  const latest = useRef(run)
  latest.current = run
  useEffect(() => {
    latest.current()
    const timer = setInterval(() => {
      if (isDocumentVisible()) latest.current()
    }, everyMs)
    return () => clearInterval(timer)
  }, [everyMs])
}
