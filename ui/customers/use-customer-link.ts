import { useEffect, useRef } from 'react'
import { useLocation, useSearchParams } from 'react-router'

/** Other screens link to one customer: "/clientes?detail=12", whatever the list shows. Each time opens it once. */
export function useCustomerLink(open: (id: number) => void): void {
  const [query] = useSearchParams()
  const { key } = useLocation()
  const id = Number(query.get('detail'))
  const latest = useRef(open)
  latest.current = open
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same link, followed again, is another wish.
  useEffect(() => {
    if (Number.isInteger(id) && id > 0) latest.current(id)
  }, [id, key])
}
