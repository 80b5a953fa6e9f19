import { type EffectCallback, useEffect, useRef } from 'react'

/** For what happens once in a component's life; it may end with a clean-up. */
export function useOnce(run: EffectCallback): void {
  const first = useRef(run)
  useEffect(() => first.current(), [])
}
