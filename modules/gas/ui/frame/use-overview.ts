import { useRef } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { usePolling } from '../../../../ui/shell/layout/use-polling'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import type { DeliveryOverview, OrderStatus } from '../../main/records'

const restMs = 180
const everyMs = 12_000

const first = { status: '' as OrderStatus | '', search: '', page: 1, pageSize: 24 }

/** The orders that are looked for, with all that the screen knows besides; read again and again while nobody does anything. */
export function useOverview(busy: boolean) {
  const latest = useRef<{ found?: DeliveryOverview; quiet: boolean }>({ quiet: false })
  const list = usePagedList(
    first,
    async query => {
      const { current } = latest
      const { quiet, found } = current
      current.quiet = false
      try {
        const answer = await rendererApi.invoke('gas:overview', { ...query, inTurn: true })
        current.found = answer as DeliveryOverview
        return current.found
      } catch (failure) {
        // Nobody asked: what stands there stays, and the next turn tells.
        if (quiet && found) return found
        throw failure
      }
    },
    { typingPauseMs: restMs },
  )
  usePolling(() => {
    if (busy || list.loading) return
    latest.current.quiet = true
    list.load()
  }, everyMs)
  return list
}
