import { useCallback, useEffect, useRef, useState } from 'react'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { normalizeCustomerDetail } from './normalize'

/** What the list knew of the customer; a link of another screen knows the id alone. */
export type KnownCustomer = { id: number; name?: unknown }

/** Everything about one customer. Of several loads only the latest counts. */
export function useDetail(customer: KnownCustomer, onGone: () => void) {
  const [detail, setDetail] = useState<CustomerDetail>()
  const latest = useRef({ load: 0, customer, onGone })
  Object.assign(latest.current, { customer, onGone })

  /** Quietly: what is shown stays until the answer is there, and a failure is the caller's. */
  const refresh = useCallback(async () => {
    const { current } = latest
    const mine = ++current.load
    const answer = await rendererApi.invoke('customer:detail', { id: current.customer.id })
    if (mine === current.load) setDetail(normalizeCustomerDetail(answer, current.customer))
  }, [])

  const open = useCallback(async () => {
    const { current } = latest
    setDetail(undefined)
    const load = refresh()
    const mine = current.load
    try {
      await load
    } catch (failure) {
      if (mine !== current.load) return
      const message = errorMessage(failure)
      notify(message, 'error')
      // Nothing is known of whom a link led to.
      if (!current.customer.name) return current.onGone()
      const dataWarnings = [`Não foi possível carregar todo o histórico agora: ${message}`]
      setDetail(normalizeCustomerDetail({ partial: true, dataWarnings }, current.customer))
    }
  }, [refresh])

  useEffect(() => {
    const { current } = latest
    open()
    return () => {
      current.load++
    }
  }, [open])

  return { detail, open, refresh }
}
