import { useEffect, useRef } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { idOf } from '../../common/fields'
import type { CreditCustomerSummary } from '../../main/credit/summary/types'
import { isOpen } from '../customers/list/lines'
import { statusOfLink } from './list/query'

/** What other screens and notices ask for: "/fiados?customer=12&pay=1", "/fiados?status=overdue". */
export function useCreditLink() {
  const [query] = useSearchParams()
  const { key } = useLocation()
  return {
    key,
    customerId: idOf(query.get('customer')),
    pays: query.get('pay') === '1',
    status: statusOfLink(query.get('status')),
  }
}

export type CreditLink = ReturnType<typeof useCreditLink>

/** Who comes to pay finds the dialog open, once for each time the link is followed. */
export function usePayingLink(
  { key, customerId, pays }: CreditLink,
  customer: CreditCustomerSummary | null | undefined,
  receive: (customerId: number) => void,
): void {
  const opened = useRef('')
  const latest = useRef(receive)
  latest.current = receive
  const owes = customer?.id === customerId && isOpen(customer.open)
  useEffect(() => {
    if (!pays || !owes || opened.current === key) return
    opened.current = key
    latest.current(customerId)
  }, [pays, owes, key, customerId])
}
