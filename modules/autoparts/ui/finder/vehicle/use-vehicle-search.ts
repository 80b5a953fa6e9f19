import { useEffect, useReducer, useState } from 'react'
import { askForCars, type FoundCars } from './ask-for-cars'

const pauseMs = 120

/** What was found for the latest text, null before any answer, and the way to ask again. */
export function useVehicleSearch(text: string, customerId: number): [FoundCars | null, () => void] {
  const [cars, setCars] = useState<FoundCars | null>(null)
  const [attempt, askAgain] = useReducer((count: number) => count + 1, 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew.
  useEffect(() => {
    let latest = true
    const timer = setTimeout(() => askForCars(text, customerId, answer => latest && setCars(answer)), pauseMs)
    return () => {
      latest = false
      clearTimeout(timer)
    }
  }, [text, customerId, attempt])
  return [cars, askAgain]
}
