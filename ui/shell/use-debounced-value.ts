/*
 * Returns the first value at once and later ones only after the delay passes without another
 * change.
 */
import { useEffect, useState } from 'react'

/** Follows a value once it rests. */
export function useDebouncedValue<Value>(value: Value, delay = 400): Value {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delay)
    return () => clearTimeout(timer)
  }, [value, delay])
  return settled
}
