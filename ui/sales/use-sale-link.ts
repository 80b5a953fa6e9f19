import { useEffect, useRef } from 'react'
import { useSearchParams } from 'react-router'
import type { KnownSale } from './detail/use-open-sale'

/** Other screens link to one sale: "/vendas?sale=12". While the screen stands, the same link opens it once. */
export function useSaleLink(open: (sale: KnownSale) => void): void {
  const [query] = useSearchParams()
  const text = query.get('sale') ?? ''
  const id = /^\d+$/.test(text) ? Number(text) : text
  const opened = useRef<number | string>('')
  const latest = useRef(open)
  latest.current = open
  useEffect(() => {
    if (!id || opened.current === id) return
    opened.current = id
    latest.current({ id, number: `#${id}`, status: 'completed' })
  }, [id])
}
