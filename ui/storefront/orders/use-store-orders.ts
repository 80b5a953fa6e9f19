import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { Fields } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { onShopClock } from '../../shell/words/shop-clock'
import { listedOrder } from './order'

const everyMs = 30_000

/** The newest orders of the store, and since when they have stood so. */
export function useStoreOrders(status: string) {
  const [found, setFound] = useState<{ status: string; rows: readonly Fields[]; at: string }>()
  const latest = useRef(0)

  const load = useCallback(
    async (silent = true) => {
      const mine = ++latest.current
      try {
        const { rows } = await rendererApi.invoke('storefront:orders', { pageSize: 30, status })
        if (mine === latest.current) setFound({ status, rows, at: onShopClock().toLocaleTimeString('pt-BR') })
      } catch (failure) {
        if (!silent) notify(errorMessage(failure), 'error')
      }
    },
    [status],
  )
  useEffect(() => {
    load(false)
    const timer = setInterval(() => isDocumentVisible() && load(), everyMs)
    return () => clearInterval(timer)
  }, [load])
  usePush('online-orders:updated', () => load())

  // What answers another question is not shown under this one.
  const rows = found?.status === status ? found.rows : undefined
  return { rows: useMemo(() => rows?.map(listedOrder), [rows]), at: found?.at, load }
}
