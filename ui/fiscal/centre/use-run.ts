import { useCallback, useRef, useState } from 'react'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'

/** Runs one thing at a time for the whole centre; a failure is told, and stays beside what was typed. */
export type Run = <Result>(
  name: string,
  operation: () => Promise<Result>,
  otherwise?: string,
) => Promise<Result | undefined>

export function useRun() {
  /** The name of what runs; empty while nothing does. */
  const [busy, setBusy] = useState('')
  const [failure, setFailure] = useState({ of: '', message: '' })
  const running = useRef(false)

  const run: Run = useCallback(async (name, operation, otherwise) => {
    if (running.current) return undefined
    running.current = true
    setBusy(name)
    setFailure({ of: '', message: '' })
    try {
      return await operation()
    } catch (thrown) {
      const message = errorMessage(thrown, otherwise)
      setFailure({ of: name, message })
      notify(message, 'error', 12_000)
      return undefined
    } finally {
      running.current = false
      setBusy('')
    }
  }, [])
  return { busy, run, failure }
}
