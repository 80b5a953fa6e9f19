import { useEffect, useState } from 'react'

const unseenMs = 400

/** True once something takes its time: what is asked for again every few seconds must not flicker. */
export function useSlow(busy: boolean): boolean {
  const [slow, setSlow] = useState(false)
  useEffect(() => {
    const timer = busy ? setTimeout(() => setSlow(true), unseenMs) : undefined
    return () => {
      clearTimeout(timer)
      setSlow(false)
    }
  }, [busy])
  return slow
}
