/*
 * Gathers the figures for the parts overview: the summary, the parts to buy and the sales by
 * vehicle. All three are fetched together and shown together, so one failure leaves the earlier
 * figures standing. A running number marks the newest load, and answers to older ones are dropped.
 * Loading starts on mount, whenever the catalogs report a change, and when the caller asks.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { StockRow, VehicleSalesRow, ViewName, ViewRows } from '../../main/management/records'
import { useCatalogs } from '../catalogs/store'
import type { Listed } from './reports/views'

type Summary = ResultOf<'autoparts:summary'>
export type Counter = 'vehicles' | 'linked_products' | 'unlinked_products' | 'low_stock'

const shownRows = 10

/** The first rows of a view, as the reports list them. */
async function firstRows<Name extends ViewName>(view: Name): Promise<ViewRows[Name][]> {
  // Page and search are left out, so the channel decides what they default to.
  const answer = await rendererApi.invoke('autoparts:reports:page', { view, pageSize: shownRows })
  return answer.rows as ViewRows[Name][]
}

const isShort = ({ suggested_quantity }: StockRow) => suggested_quantity > 0

export function useOverview() {
  const [summary, setSummary] = useState<Summary>()
  const [toBuy, setToBuy] = useState<Listed<StockRow>[]>([])
  const [sold, setSold] = useState<readonly VehicleSalesRow[]>()
  const [busy, setBusy] = useState(false)
  const latest = useRef(0)
  const changes = useCatalogs(catalogs => catalogs.changes)

  const load = useCallback(async () => {
    // Each load takes the next number and is current while nobody has taken another.
    const mine = ++latest.current
    setBusy(true)
    try {
      const [summary, stock, vehicles] = await Promise.all([
        rendererApi.invoke('autoparts:summary'),
        firstRows('stock'),
        firstRows('vehicles'),
      ])
      // A slow older answer must not overwrite a newer one.
      if (mine !== latest.current) return
      setSummary(summary)
      const { products } = summary
      setToBuy(stock.filter(isShort).map((row, place) => ({ row, place, total: stock.length, products })))
      setSold(vehicles)
    } catch (failure) {
      // A superseded load fails silently; the newer one speaks for itself.
      if (mine === latest.current) notify(errorMessage(failure), 'error')
    }
    if (mine === latest.current) setBusy(false)
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a catalog that was chosen or downloaded changes the figures.
  useEffect(() => {
    load()
    return () => {
      // Makes any load still under way stale, so it sets nothing after unmounting.
      latest.current++
    }
  }, [load, changes])
  return { summary, toBuy, sold, busy, load }
}
