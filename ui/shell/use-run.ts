import { useCallback, useRef, useState } from 'react'
import { askedField, errorMessage } from './error-message'
import { notify } from './kit/notices/notify'

export type Run = <Result>(
  name: string,
  operation: () => Promise<Result>,
  otherwise?: string,
) => Promise<Result | undefined>

/** What a person does on a screen, one thing at a time; a failure is told, and stays to be shown beside it. */
export function useRun() {
  /** The name of what runs; empty while nothing does. */
  const [busy, setBusy] = useState('')
  const [failure, setFailure] = useState({ of: '', message: '', asks: '' })
  // Beside the state: a second press comes before the buttons are drawn anew.
  const running = useRef(false)

  const run: Run = useCallback(async (name, operation, otherwise) => {
    if (running.current) return undefined
    running.current = true
    setBusy(name)
    setFailure({ of: '', message: '', asks: '' })
    try {
      return await operation()
    } catch (thrown) {
      const message = errorMessage(thrown, otherwise)
      setFailure({ of: name, message, asks: askedField(thrown) })
      notify(message, 'error', 12_000)
      return undefined
    } finally {
      running.current = false
      setBusy('')
    }
  }, [])
  return { busy, run, failure }
}
