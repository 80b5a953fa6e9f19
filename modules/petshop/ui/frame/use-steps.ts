import { useEffect, useRef, useState } from 'react'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'

/**
 * What is done with one record of a list, one thing at a time. Choosing a file or sending a message may take a minute:
 * whoever has gone on to another record by then reads of which one the answer speaks.
 */
export function useSteps(name: string) {
  /** What runs; empty while nothing does. */
  const [busy, setBusy] = useState('')
  /** Why the last step came to nothing. */
  const [failure, setFailure] = useState('')
  // Beside the state: a second press comes before the buttons are drawn anew.
  const running = useRef(false)
  const shown = useRef(true)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])

  /** The work answers what there is to tell, if anything. */
  async function step(id: string, work: () => Promise<string | undefined>): Promise<void> {
    if (running.current) return
    running.current = true
    setBusy(id)
    setFailure('')
    const said = (message: string) => (shown.current ? message : `${name}: ${message}`)
    try {
      const news = await work()
      if (news) notify(said(news))
    } catch (thrown) {
      setFailure(errorMessage(thrown))
      notify(said(errorMessage(thrown)), 'error')
    } finally {
      running.current = false
      setBusy('')
    }
  }
  return { busy, step, failure }
}
