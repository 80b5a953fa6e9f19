import { type ComponentType, useEffect, useState } from 'react'
import { RouteLoadingState } from './RouteLoadingState'

type Arrival = { Screen: ComponentType } | { failure: unknown }
type Code = { load: () => Promise<ComponentType>; arrival?: Arrival }

/**
 * A screen whose code comes with its first opening, and is drawn as soon as it is there: React's own `lazy` leaves the
 * waiting text standing for 300 ms, however early the code arrives.
 */
export function openScreen(load: Code['load']): ComponentType {
  const code: Code = { load }
  return () => <ArrivingScreen code={code} />
}

function ArrivingScreen({ code }: { code: Code }) {
  const [arrival, setArrival] = useState(code.arrival)
  useEffect(() => {
    // It may have come for another one between this drawing and now.
    if (code.arrival) return setArrival(code.arrival)
    code.load().then(
      Screen => {
        code.arrival = { Screen }
        setArrival(code.arrival)
      },
      // Not kept: the next opening asks for the code again.
      failure => setArrival({ failure }),
    )
  }, [code])

  if (!arrival) {
    return (
      <main className="work">
        <RouteLoadingState />
      </main>
    )
  }
  if ('failure' in arrival) throw arrival.failure
  return <arrival.Screen />
}
