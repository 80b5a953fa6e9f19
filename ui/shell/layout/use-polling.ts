import { useEffect, useRef } from 'react'

export const isDocumentVisible = (): boolean => document.visibilityState !== 'hidden'

/** Asks at once, and for somebody else at once again, and then again and again while somebody can see the page. */
export function usePolling(run: () => unknown, everyMs: number, whom?: number): void {
  const latest = useRef(run)
  latest.current = run
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else does not wait for the next round.
  useEffect(() => {
    latest.current()
    const timer = setInterval(() => {
      if (isDocumentVisible()) latest.current()
    }, everyMs)
    return () => clearInterval(timer)
  }, [everyMs, whom])
}
