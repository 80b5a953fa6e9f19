/*
 * Acts on the search parameters of the address: opens a product, focuses the search, or lists an
 * invoice's products and passes their ids on for labels. The invoice has its own effect, so a
 * change of other parameters does not ask for its labels again.
 */
import { type RefObject, useEffect, useRef } from 'react'
import { useSearchParams } from 'react-router'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import type { ProductList } from './use-product-list'

/** Keys and links of other screens that lead here. */
export function useLinks(to: {
  search: RefObject<HTMLInputElement | null>
  list: ProductList
  open(id: number): void
  /** The products of an invoice that has just come in want labels. */
  label(ids: readonly number[]): void
}) {
  const [query] = useSearchParams()
  const latest = useRef(to)
  // Renewed on each render, so the effects call current functions without depending on them.
  latest.current = to

  useEffect(() => {
    const { open, search } = latest.current
    const id = wholeNumber(query.get('edit'))
    // The first match wins: new, then focus, then edit.
    if (query.get('novo') === '1') open(0)
    else if (query.get('foco') === '1') {
      const timer = setTimeout(() => search.current?.focus(), 60)
      return () => clearTimeout(timer)
    } else if (id) open(id)
    return undefined
  }, [query])

  const invoice = wholeNumber(query.get('etiquetasNota'))
  useEffect(() => {
    if (!invoice) return
    let wanted = true
    const invoiceIds = [invoice]
    latest.current.list.ask({ invoiceIds, importedFrom: '', importedTo: '' })
    rendererApi.invoke('products:list-ids', { invoiceIds }).then(
      ids => {
        if (!wanted) return
        if (ids.length) latest.current.label(ids)
        else notify('Esta nota ainda não possui produtos vinculados.', 'error')
      },
      failure => wanted && notify(errorMessage(failure), 'error'),
    )
    // An answer that arrives after leaving is ignored.
    return () => {
      wanted = false
    }
  }, [invoice])
}

/**
 * Missing or unusable text gives 0, meaning none: '12' is 12, '2.5' is 0.
 */
const wholeNumber = (text: string | null): number => {
  const number = Number(text)
  return Number.isInteger(number) && number > 0 ? number : 0
}
