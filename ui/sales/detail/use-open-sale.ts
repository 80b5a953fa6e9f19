import { useCallback, useEffect, useRef, useState } from 'react'
import { idOf } from '../../../common/fields'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { usePageEvent } from '../../shell/page-events'

export type SaleId = number | string

/** What is known of a sale before it is read whole: its line in the list, or only its id. */
export type KnownSale = { id: SaleId; [field: string]: unknown }

/** A part of the dialog that shows everything about the sale. */
export type SaleTab = 'items' | 'payment' | 'credit' | 'flow'

type OpenSale = {
  id: SaleId
  known: KnownSale
  details?: SaleDetailAnswer
  error: string
  /** The dialog is open, on this part. */
  tab?: SaleTab
}

const restMs = 200
const refreshMs = 30_000

/** The sale beside the list. An answer for another one than is open by then is dropped. */
export function useOpenSale(isOccupied: () => boolean) {
  const [open, setOpen] = useState<OpenSale>()
  const latest = useRef({
    id: '' as SaleId,
    known: {} as KnownSale,
    chosenAt: 0,
    refreshing: false,
    asked: 0,
    shown: 0,
  })

  const refresh = useCallback(async (id: SaleId): Promise<SaleDetailAnswer> => {
    const { current } = latest
    const mine = ++current.asked
    const details = await rendererApi.invoke('sales:detail', { saleId: id })
    // Another sale is open by now, whose answer must not count as older, or a later question has been answered already.
    if (String(current.id) !== String(id) || mine < current.shown) return details
    current.shown = mine
    setOpen(now =>
      now && String(now.id) === String(id) ? { ...now, details: kept(now.details, details), error: '' } : now,
    )
    return details
  }, [])

  const read = useCallback(
    async (id: SaleId, tab?: SaleTab) => {
      try {
        await refresh(id)
      } catch (failure) {
        if (latest.current.id !== id) return
        // What is known of it stays to be read, in the column. The dialog closes, and somebody looked at that.
        setOpen({ id, known: latest.current.known, error: errorMessage(failure) })
        if (tab) notify(errorMessage(failure), 'error')
      }
    },
    [refresh],
  )

  /** Shows a sale. Who runs through the list with the arrow keys sees each one's line, and the whole where they rest. */
  const choose = useCallback(
    (known: KnownSale, tab?: SaleTab) => {
      const { current } = latest
      // Pressed again: it stands there.
      if (current.id === known.id && !tab) return
      const now = Date.now()
      const wait = now - current.chosenAt < restMs ? restMs : 0
      Object.assign(current, { id: known.id, known, chosenAt: now })
      setOpen({ id: known.id, known, error: '', tab })
      setTimeout(() => current.id === known.id && current.chosenAt === now && read(known.id, tab), wait)
    },
    [read],
  )

  const close = useCallback(() => {
    latest.current.id = ''
    setOpen(undefined)
  }, [])

  /** Opens the dialog on a part of it, goes to another one, or, without any, puts it away. */
  const show = useCallback((tab?: SaleTab) => setOpen(now => now && { ...now, tab }), [])

  const details = open?.details
  const id = details && open.id
  const debt = details && !details.remote && !details.online ? idOf(details.credit?.id) : 0
  async function keepFresh() {
    const { current } = latest
    if (!id || current.refreshing || !isDocumentVisible() || isOccupied()) return
    current.refreshing = true
    try {
      // Asks the provider whether a charge was paid meanwhile.
      if (debt)
        await rendererApi
          .invoke('credit:booklet:refresh-payments', { creditSaleId: debt, consultOnly: true })
          .catch(() => {})
      if (!isOccupied()) await refresh(id)
    } catch {
      // What is shown stays.
    } finally {
      current.refreshing = false
    }
  }
  const fresh = useRef(keepFresh)
  fresh.current = keepFresh
  useEffect(() => {
    if (!id) return
    const timer = setInterval(() => fresh.current(), refreshMs)
    return () => clearInterval(timer)
  }, [id])
  usePageEvent('focus', () => fresh.current())
  // Another till may have taken the order's next step.
  usePush('online-orders:updated', () => {
    if (details?.online) fresh.current()
  })

  return { open, choose, show, close, refresh, retry: read }
}

export type OpenSaleState = ReturnType<typeof useOpenSale>
