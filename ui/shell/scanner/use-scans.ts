import { useCallback, useRef } from 'react'

type Collector = { place: Element; take(code: string): void }

const collectors = new Set<Collector>()

const dialogOf = (place: Element) => place.closest('[role="dialog"]')

/** Whoever collects goods where the focus is. A dialog that lies over them collects nothing. */
export function collectorAt(focused: Element | null): Collector['take'] | undefined {
  // After a press beside everything the focus is nowhere: what is read then is for the screen.
  const at = focused === document.body ? document.querySelector('main') : focused
  return at
    ? [...collectors].findLast(({ place }) => place.contains(at) && dialogOf(place) === dialogOf(at))?.take
    : undefined
}

/**
 * Where goods are collected, a code is the next product, whichever field it falls into: within the element that gets this
 * `ref`, or the one around it that `within` names.
 */
export function useScans(take: (code: string) => void, within = ':scope') {
  const latest = useRef(take)
  latest.current = take
  return useCallback(
    (element: Element | null) => {
      const place = element?.closest(within)
      if (!place) return
      const collector = { place, take: (code: string) => latest.current(code) }
      collectors.add(collector)
      return () => void collectors.delete(collector)
    },
    [within],
  )
}
