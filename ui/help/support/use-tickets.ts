import { useCallback, useRef, useState } from 'react'
import type { TicketList } from '../../../main/support/tickets/records'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePolling } from '../../shell/layout/use-polling'
import { usePageEvent } from '../../shell/page-events'

const everyMs = 15_000

/** The shop's tickets. Those that wait on this computer are there at once, whatever the support takes to answer. */
export function useTickets() {
  const [list, setList] = useState<TicketList>()
  /** Why the support could not be asked: it stands until somebody has heard from it again. */
  const [error, setError] = useState('')
  const [busy, setBusy] = useState(true)
  /** The support has answered once: without that, nobody knows that there are none. */
  const [heard, setHeard] = useState(false)
  const asking = useRef(false)
  const again = useRef(false)

  const learn = useCallback((answer: TicketList, whole: boolean) => {
    setList(before => {
      if (whole) return answer
      // What the support said before is still the best that is known of it.
      const others = before?.rows.filter(({ queued }) => !queued) ?? []
      return { ...answer, rows: [...answer.rows, ...others] }
    })
  }, [])

  const load = useCallback(async () => {
    rendererApi.invoke('support:tickets:list', { cloud: false }).then(
      answer => learn(answer, false),
      () => {
        // The whole list says why.
      },
    )
    if (asking.current) {
      again.current = true
      return
    }
    asking.current = true
    try {
      do {
        again.current = false
        const answer = await rendererApi.invoke('support:tickets:list')
        learn(answer, !answer.offline)
        setError(answer.error ?? '')
        if (!answer.offline) setHeard(true)
      } while (again.current)
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    } finally {
      asking.current = false
      setBusy(false)
    }
  }, [learn])

  usePolling(load, everyMs)
  usePageEvent('quorvo:sync-complete', load)

  return {
    busy,
    /** Undefined while there is nothing to show and nobody knows whether there will be. */
    rows: heard || list?.rows.length ? list!.rows : undefined,
    waiting: list?.leaving ?? 0,
    error,
    reload() {
      setBusy(true)
      load()
    },
  }
}
