import { useRef, useState } from 'react'
import type { Refusal } from './record'

/** One save at a time. What is refused stays on the table. */
export function useSaving<Part extends string>() {
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState<Refusal<Part>>()
  // Beside the state: a second press comes before the button is drawn anew.
  const running = useRef(false)

  /** The work answers a refusal of its own, or fails. */
  async function run(
    work: () => Promise<Refusal<Part> | undefined>,
    refusalOf: (failure: unknown) => Refusal<Part>,
  ): Promise<Refusal<Part> | undefined> {
    if (running.current) return undefined
    running.current = true
    setBusy(true)
    try {
      const refused = await work().catch(refusalOf)
      setRefusal(refused)
      return refused
    } finally {
      running.current = false
      setBusy(false)
    }
  }

  return { busy, refusal, setRefusal, run }
}
