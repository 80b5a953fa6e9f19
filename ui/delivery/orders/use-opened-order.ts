import { useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { type Fields, idOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'

/** The order beside the list: its line at once, all of it as soon as it is read. */
export function useOpenedOrder(rows: readonly Fields[]) {
  const [order, setOrder] = useState<Fields>()
  const latest = useRef(0)

  async function open(row: Fields): Promise<void> {
    const id = idOf(row.id)
    latest.current = id
    setOrder(before => (idOf(before?.id) === id ? before : row))
    try {
      const answer: Fields = await rendererApi.invoke('storefront:order-detail', { id })
      if (latest.current === id) setOrder({ ...row, ...answer, ...recordOf(answer.order), id })
    } catch (failure) {
      if (latest.current !== id) return
      close()
      notify(errorMessage(failure), 'error')
    }
  }
  /** After something was done with it. By then another one may be open, or none. */
  const reread = async (row: Fields) => {
    if (latest.current === idOf(row.id)) await open(row)
  }
  function close() {
    latest.current = 0
    setOrder(undefined)
  }

  usePush('storefront:order-detail-updated', ({ id, detail }) =>
    setOrder(before => (before && idOf(before.id) === idOf(id) ? { ...before, ...detail, id: before.id } : before)),
  )

  // Another till or the customer moved it on, or that took it out of the list.
  const listed = order && rows.find(row => idOf(row.id) === idOf(order.id))
  const standing = listed && [listed.id, listed.status, listed.collection_status].join()
  const known = useRef(standing)
  useEffect(() => {
    const before = known.current
    known.current = standing
    if (order && before && before !== standing && before.split(',')[0] === String(order.id)) open(listed ?? order)
  })

  usePush('online-orders:updated', ({ id }) => {
    if (order && !listed && (!id || id === idOf(order.id))) open(order)
  })

  // A notice leads to its order: "/delivery?order=1058".
  const linked = idOf(useSearchParams()[0].get('order'))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each link.
  useEffect(() => {
    if (linked) open({ id: linked })
  }, [linked])

  return { order, open, reread, close }
}
