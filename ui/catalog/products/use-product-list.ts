import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { DecoratedProductRow } from '../../../main/catalog/decorate'
import type { ResultOf } from '../../../main/program/channels'
import type { ExpirySummary } from '../../../main/stock/lots/expiry'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { usePageEvent } from '../../shell/page-events'
import { createRefreshScheduler } from '../../shell/refresh-scheduler'
import { firstQuery, type ListQuery, pageRequest } from './filters'

export type ListedProduct = DecoratedProductRow & {
  purchase_invoice_links?: { invoiceId: number; importCode: string }[]
  code_conflicts?: CodeConflict[]
}
export type CodeConflict = {
  field: string
  label: string
  code: string
  products: { id: number; name: string; sku: string; active: number }[]
}
export type Category = ResultOf<'categories:save'>['row']
export type Supplier = { id: number; name: string }

type Page = { rows: ListedProduct[]; total: number; codeConflictCount: number }
type SideData = { categories: Category[]; suppliers: Supplier[]; lowStock?: number; expiry?: ExpirySummary }
export type LoadOptions = {
  /** What to ask for from now on. */
  query?: Partial<ListQuery>
  /** Categories, suppliers and counters as well. */
  refreshMeta?: boolean
  /** Nobody asked: no sign of loading, and no word when it fails. */
  background?: boolean
}
export type Loaded = { ok: boolean; rows?: readonly ListedProduct[]; total?: number; cancelled?: true }

/** A save of this screen, which puts the changed line there by itself. */
export const ownSave = 'local-product-save'

async function readSideData(): Promise<SideData> {
  const [categories, suppliers, low, expiry] = await Promise.all([
    rendererApi.invoke('db:list', { table: 'categories', limit: 10_000 }),
    rendererApi.invoke('db:list', { table: 'suppliers', limit: 1000 }).catch(() => []),
    rendererApi.invoke('stock-alerts:list'),
    rendererApi.invoke('expiry:summary', { status: 'attention' }),
  ])
  return {
    categories: categories as Category[],
    suppliers: suppliers as Supplier[],
    lowStock: low.alerts.length,
    expiry,
  }
}

/** A category goes by its name. The chosen one is followed when it gets another, and let go when it is gone. */
function followCategory(name: string, before: readonly Category[], now: readonly Category[]): string {
  if (!name || now.some(category => category.name === name)) return name
  const id = before.find(category => category.name === name)?.id
  return now.find(category => category.id === id)?.name ?? ''
}

/** The products of the screen, a page at a time. Of several loads only the latest counts. */
export function useProductList() {
  const [query, setQuery] = useState(firstQuery)
  const [page, setPage] = useState<Page>()
  const [side, setSide] = useState<SideData>({ categories: [], suppliers: [] })
  const [loading, setLoading] = useState(true)
  // What a load was to bring and no longer can, because a later one took its place, is up to the later one.
  const latest = useRef({ load: 0, query, wantsSideData: true, isAwaited: false, categories: side.categories })

  const load = useCallback(
    async ({ query: change, refreshMeta = true, background = false }: LoadOptions = {}): Promise<Loaded> => {
      const { current } = latest
      const mine = ++current.load
      const isLatest = () => mine === current.load
      if (change) {
        current.query = { ...current.query, ...change }
        setQuery(current.query)
      }
      current.wantsSideData ||= refreshMeta
      current.isAwaited ||= !background
      if (current.isAwaited) setLoading(true)
      const sideData = current.wantsSideData ? readSideData() : undefined
      // Read below, after the rows are drawn.
      sideData?.catch(() => {})
      try {
        const answer = await rendererApi.invoke('db:page', pageRequest(current.query))
        if (!isLatest()) return { ok: false, cancelled: true }
        const wasAwaited = current.isAwaited
        current.isAwaited = false
        const rows = answer.rows as ListedProduct[]
        setPage(before => ({
          rows: kept(before?.rows ?? [], rows),
          total: answer.total,
          codeConflictCount: answer.codeConflictCount ?? 0,
        }))
        // There are fewer pages than before: the last one was answered.
        if (answer.page !== current.query.page) {
          current.query = { ...current.query, page: answer.page }
          setQuery(current.query)
        }
        setLoading(false)
        const known = await sideData?.catch(() => null)
        if (!isLatest()) return { ok: false, cancelled: true }
        if (known === null && wasAwaited)
          notify('Produtos carregados. Não foi possível atualizar os avisos de estoque.', 'warning')
        if (known) {
          current.wantsSideData = false
          const category = followCategory(current.query.category, current.categories, known.categories)
          current.categories = known.categories
          setSide(before => ({
            ...known,
            categories: kept(before.categories, known.categories),
            suppliers: kept(before.suppliers, known.suppliers),
          }))
          if (category !== current.query.category) return load({ query: { category, page: 1 }, refreshMeta: false })
        }
        return { ok: true, rows, total: answer.total }
      } catch (failure) {
        if (isLatest()) {
          setLoading(false)
          if (current.isAwaited) notify(errorMessage(failure), 'error')
          current.isAwaited = false
        }
        return { ok: false }
      }
    },
    [],
  )

  useEffect(() => {
    load()
    return () => {
      latest.current.load++
    }
  }, [load])

  const refresh = useMemo(
    () => createRefreshScheduler(() => load({ refreshMeta: false, background: true }), { delay: 250 }),
    [load],
  )
  useEffect(() => refresh.dispose, [refresh])
  usePageEvent<{ source?: string; scopes?: unknown } | undefined>('quorvo:products-changed', change => {
    if (change?.source === ownSave) return
    if (Array.isArray(change?.scopes) && change.scopes.includes('categories')) latest.current.wantsSideData = true
    refresh.request()
  })

  /** A choice of what is listed. Anything but a page begins at the first one. */
  const ask = useCallback(
    (change: Partial<ListQuery>) => {
      load({ query: { page: 1, ...change }, refreshMeta: false })
    },
    [load],
  )

  /** Puts a saved product where it belongs, before the list is asked again. */
  const place = useCallback((saved: ListedProduct) => {
    setPage(before => {
      if (!before) return before
      const others = before.rows.filter(row => row.id !== saved.id)
      const rows = [...others, saved].sort((one, other) =>
        one.name.localeCompare(other.name, 'pt-BR', { numeric: true, sensitivity: 'base' }),
      )
      return { ...before, rows }
    })
  }, [])

  return {
    query,
    ask,
    load,
    place,
    loading,
    rows: page?.rows,
    total: page?.total ?? 0,
    conflicts: page?.codeConflictCount ?? 0,
    ...side,
  }
}

export type ProductList = ReturnType<typeof useProductList>
