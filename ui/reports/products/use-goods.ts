import { useEffect, useRef, useState } from 'react'
import { type Fields, idOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { useReports } from '../store'
import type { Goods } from './goods'

const typingPauseMs = 180

const isActive = ({ active }: Fields): boolean => Number(active ?? 1) !== 0
const none = (): Fields[] => []

/** The products that a search finds, all suppliers and all categories. What failed to come is missing, no more. */
export function useGoods() {
  const search = useReports(state => state.selection.search)
  const [goods, setGoods] = useState<Goods>({ products: [], suppliers: [], categories: [] })
  const [loading, setLoading] = useState(true)
  /** Whoever was chosen keeps his name when the next search finds others. */
  const names = useRef({ products: new Map<number, Fields>(), suppliers: new Map<number, Fields>() })

  useEffect(() => {
    let gone = false
    const load = async () => {
      const [suppliers, categories] = await Promise.all([
        rendererApi.invoke('db:list', { table: 'suppliers', limit: 10_000 }).catch(none),
        rendererApi.invoke('reports:product-categories').catch(none),
      ])
      if (gone) return
      for (const supplier of suppliers) names.current.suppliers.set(idOf(supplier.id), supplier)
      setGoods(now => ({ ...now, suppliers: suppliers.filter(isActive), categories }))
    }
    load()
    return () => {
      gone = true
    }
  }, [])

  useEffect(() => {
    let gone = false
    setLoading(true)
    const timer = setTimeout(async () => {
      const found = await rendererApi.invoke('db:list', { table: 'products', search, limit: 160 }).catch(none)
      if (gone) return
      for (const product of found) names.current.products.set(idOf(product.id), product)
      setGoods(now => ({ ...now, products: found.filter(isActive) }))
      setLoading(false)
    }, typingPauseMs)
    return () => {
      gone = true
      clearTimeout(timer)
    }
  }, [search])

  return { goods, loading, names: names.current }
}

export type Names = ReturnType<typeof useGoods>['names']
