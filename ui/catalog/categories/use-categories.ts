/*
 * Loads categories for a list screen and reloads them whenever the query changes. `ask` changes
 * the query, an effect then runs `load`, and its two requests fill `known` together. A load
 * counter in a ref, shared by `load` and the unmount cleanup, decides whether an answer may still
 * touch state.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import type { ListedCategory } from '../../../main/records/categories'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { compareTexts } from '../../shell/words/formats'

type Summary = NonNullable<ResultOf<'db:page'>['summary']>
type Known = { rows: readonly ListedCategory[]; choices: readonly ListedCategory[]; total: number; summary?: Summary }

/**
 * Copies first, because `sort` reorders in place.
 */
const byName = (rows: readonly ListedCategory[]) => [...rows].sort((one, other) => compareTexts(one.name, other.name))

/** A page of the categories, and the first hundred of all for the choices. Of several loads only the latest counts. */
export function useCategories() {
  const [query, setQuery] = useState({ page: 1, pageSize: 20, search: '' })
  const [known, setKnown] = useState<Known>({ rows: [], choices: [], total: 0 })
  const [loading, setLoading] = useState(true)
  const latest = useRef({ load: 0, query })
  // Refreshed on each render, so `load` can keep one identity and still read the newest query.
  latest.current.query = query

  const load = useCallback(async () => {
    const { current } = latest
    const mine = ++current.load
    setLoading(true)
    try {
      const [page, all] = await Promise.all([
        rendererApi.invoke('db:page', { table: 'categories', ...current.query }),
        rendererApi.invoke('db:page', { table: 'categories', page: 1, pageSize: 100, search: '' }),
      ])
      // A newer load or an unmount has raised the counter, so this answer is dropped.
      if (mine !== current.load) return
      // There are fewer pages than before: the last one was answered.
      if (page.page !== current.query.page) return setQuery(before => ({ ...before, page: page.page }))
      setKnown({
        rows: byName(page.rows as ListedCategory[]),
        choices: byName(all.rows as ListedCategory[]),
        total: page.total,
        summary: page.summary,
      })
    } catch (failure) {
      if (mine === current.load) notify(errorMessage(failure), 'error')
    }
    if (mine === current.load) setLoading(false)
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is asked for is loaded.
  useEffect(() => {
    load()
  }, [load, query])
  // Raising the counter on unmount makes answers still under way count as outdated.
  useEffect(
    () => () => {
      latest.current.load++
    },
    [],
  )

  // A new search starts at page 1, but a page given in `change` wins: `ask({ page: 3 })` goes to
  // page 3.
  const ask = useCallback(
    (change: Partial<typeof query>) => setQuery(before => ({ ...before, page: 1, ...change })),
    [],
  )
  return { ...known, query, ask, load, loading }
}
