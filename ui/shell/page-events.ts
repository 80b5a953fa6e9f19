import { useEffect, useRef } from 'react'

/** Hears an event of the page or its window as long as the component stands. */
export function usePageEvent<Detail = unknown>(
  name: string,
  hear: (detail: Detail) => void,
  target: EventTarget = window,
): void {
  const latest = useRef(hear)
  latest.current = hear
  useEffect(() => {
    const listener = (event: Event) => latest.current((event as CustomEvent<Detail>).detail)
    target.addEventListener(name, listener)
    return () => target.removeEventListener(name, listener)
  }, [name, target])
}

export function firePageEvent(name: string, detail?: unknown): void {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}
