import { useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { DeliveryOverview } from '../../main/records'
import { newest, type Order } from '../orders/order'

/** The order beside the list, always as it was read last: there, or by itself where the list lacks it. */
export function useOrder(found: DeliveryOverview | undefined) {
  const [opened, setOpened] = useState<Order>()
  const asked = useRef(0)
  const id = opened?.id
  const listed = found?.rows.find(row => row.id === id)
  const isListed = listed !== undefined

  const choose = (order: Order | undefined) => {
    asked.current++
    setOpened(order)
  }
  const take = (order: Order) => setOpened(before => (before?.id === order.id ? newest(before, order) : before))
  /** Without an answer it stays as it was known. */
  const reread = (id: number) => rendererApi.invoke('gas:detail', { id }).then(take, () => {})

  // biome-ignore lint/correctness/useExhaustiveDependencies: each time that the list was read anew.
  useEffect(() => {
    if (id && found && !isListed) reread(id)
  }, [id, found, isListed])

  return {
    order: newest(opened, listed),
    choose,
    reread,
    async open(id: number): Promise<void> {
      const mine = ++asked.current
      try {
        const order = await rendererApi.invoke('gas:detail', { id })
        if (mine === asked.current) setOpened(order)
      } catch (failure) {
        if (mine === asked.current) notify(errorMessage(failure), 'error')
      }
    },
  }
}
