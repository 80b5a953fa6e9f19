import { useEffect, useRef } from 'react'
import { useSearchParams } from 'react-router'
import { idOf } from '../../common/fields'
import type { ListedReturnable } from '../../main/returns/containers/list'

/** What other screens ask for: "/devolucoes?customer=3", "?obligation=12&sale=5&customer=3", "?sale=5&refund=1". */
export function useReturnsLink() {
  const [query] = useSearchParams()
  const [customerId = 0, saleId = 0, containerId = 0] = ['customer', 'sale', 'obligation'].map(name =>
    idOf(query.get(name)),
  )
  return { customerId, saleId, containerId, refunds: saleId > 0 && query.get('refund') === '1' }
}

export type ReturnsLink = ReturnType<typeof useReturnsLink>

/** Containers that a link names are taken back at once, as soon as a list has them; the same ones only once. */
export function useLinkedContainers(
  { containerId }: ReturnsLink,
  owed: readonly ListedReturnable[] | undefined,
  open: (row: ListedReturnable) => void,
): void {
  const opened = useRef(0)
  const latest = useRef(open)
  latest.current = open
  useEffect(() => {
    const row = containerId !== opened.current && owed?.find(({ id }) => id === containerId)
    if (!row) return
    opened.current = containerId
    latest.current(row)
  }, [containerId, owed])
}
