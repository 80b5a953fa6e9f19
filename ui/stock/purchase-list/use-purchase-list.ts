import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { PayloadOf } from '../../../main/program/channels'
import type { PurchaseListData, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { type ListTab, pageOfGroups, visibleGroups } from './view'

export const pageSize = 50

const nothing: ReadonlySet<number> = new Set()

type Change = Omit<PayloadOf<'purchase-list:update'>, 'listId'>

/** The list as the main process last answered it, and what of it somebody looks at, has chosen or ticked. */
export function usePurchaseList() {
  const [data, setData] = useState<PurchaseListData>()
  const [error, setError] = useState('')
  const [loading, setLoading] = useState(true)
  const [tab, setTab] = useState<ListTab>('recommended')
  const [search, setSearch] = useState('')
  const [asked, setPage] = useState(1)
  const [chosenId, choose] = useState(0)
  const [ticked, setTicked] = useState(nothing)
  /** What is being saved, and the rows as they are by now: a dialog may open before they are drawn. */
  const latest = useRef<{ saving?: Promise<boolean>; rows: readonly PurchaseListRow[] }>({ rows: [] })

  const take = useCallback((answer: PurchaseListData) => {
    latest.current.rows = answer.rows
    setData(answer)
  }, [])

  const load = useCallback(async () => {
    setLoading(true)
    try {
      take(await rendererApi.invoke('purchase-list:get'))
      setError('')
    } catch (failure) {
      setError(errorMessage(failure))
      notify(errorMessage(failure), 'error')
    }
    setLoading(false)
  }, [take])
  useEffect(() => {
    load()
  }, [load])

  const groups = useMemo(() => visibleGroups(data?.groups ?? [], tab, search), [data, tab, search])
  const total = groups.reduce((sum, { items }) => sum + items.length, 0)
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(asked, pages)
  const shown = useMemo(() => pageOfGroups(groups, page, pageSize), [groups, page])
  // Who was received or taken off meanwhile is no longer ticked.
  const marked = useMemo(() => (data?.rows ?? []).filter(row => ticked.has(row.list_id)), [data, ticked])

  const mark = (ids: Iterable<number>) => setTicked(new Set(ids))
  function look(at: { tab?: ListTab; search?: string }) {
    setPage(1)
    choose(0)
    if (at.search !== undefined) setSearch(at.search)
    if (at.tab === undefined) return
    setTab(at.tab)
    mark([])
  }

  /** True when it was saved. The main process answers one after the other, so the last answer is the list as it is. */
  async function save(listId: number, change: Change): Promise<boolean> {
    try {
      take(await rendererApi.invoke('purchase-list:update', { listId, ...change }))
      notify('Item atualizado e colocado na fila de sincronização')
      return true
    } catch (failure) {
      notify(errorMessage(failure), 'error')
      return false
    }
  }
  function change({ list_id }: PurchaseListRow, change: Change): Promise<boolean> {
    const saving = save(list_id, change)
    latest.current.saving = saving
    return saving.finally(() => {
      if (latest.current.saving === saving) latest.current.saving = undefined
    })
  }

  /** The rows, once a figure that somebody was still typing is saved; none when it was refused. */
  async function settled(): Promise<readonly PurchaseListRow[]> {
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
    return (await latest.current.saving) === false ? [] : latest.current.rows
  }

  return {
    data,
    error,
    loading,
    load,
    take,
    tab,
    search,
    look,
    groups,
    shown,
    total,
    page,
    pages,
    turn: setPage,
    chosen: marked.length ? undefined : data?.rows.find(row => row.list_id === chosenId),
    choose,
    marked,
    mark,
    markAll: () => mark(groups.flatMap(({ items }) => items.map(({ list_id }) => list_id))),
    change,
    settled,
  }
}

export type PurchaseList = ReturnType<typeof usePurchaseList>
