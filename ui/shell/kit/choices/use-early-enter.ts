import { useEffect, useState } from 'react'

/**
 * Enter is often faster than what is being looked for; a scanner's always is. `wait(true)` keeps it, and `act` does what it
 * means once the answer is there. Whoever types on has not meant it.
 */
export function useEarlyEnter(searching: boolean, act: () => void): (waiting: boolean) => void {
  const [waiting, wait] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is done then is that of the latest drawing.
  useEffect(() => {
    if (!waiting || searching) return
    wait(false)
    act()
  }, [waiting, searching])
  return wait
}
