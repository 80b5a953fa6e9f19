/*
 * Searches the products for the container field and gathers the pages that come back. `type`,
 * `more` and `again` mostly just change the question, and the effect asks anew on each change.
 * Before that it stops the old timer and marks the old request as unwanted, so a late answer
 * cannot overwrite a newer one. New text empties the rows and starts again at page 1.
 */
import { useEffect, useState } from 'react'
import { type Fields, idOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'

const pageSize = 30
const typingPauseMs = 200

type Found = { rows: readonly Fields[]; total: number; pages: number }
const nothing: Found = { rows: [], total: 0, pages: 1 }

/** The pages so far with the next one. A product that moved up meanwhile stands there once, as it is now. */
function withPage(before: readonly Fields[], page: readonly Fields[]): Fields[] {
  // A Map keeps the place of a key that is set again: rows 1, 2, 3 with a page of 3, 4 give 1, 2,
  // 3, 4, with the newer 3.
  const known = new Map(before.map(row => [idOf(row.id), row]))
  for (const row of page) known.set(idOf(row.id), row)
  return [...known.values()]
}

/** Products that can stand for an empty container, page by page while somebody types. What was asked before is not heard. */
export function useCandidates(open: boolean, productId: number) {
  // `attempt` is not sent; raising it repeats the same search and page.
  const [question, ask] = useState({ search: '', page: 1, attempt: 0 })
  const [found, setFound] = useState(nothing)
  // Starts true, or the list would say that nothing was found before the first search has run.
  const [busy, setBusy] = useState(true)
  const [error, setError] = useState('')

  useEffect(() => {
    if (!open) return
    let wanted = true
    const { search, page } = question
    setBusy(true)
    setError('')
    const timer = setTimeout(async () => {
      try {
        const { rows, total, pages } = await rendererApi.invoke('db:page', {
          table: 'products',
          search: search.trim(),
          page,
          pageSize,
          filters: { active: 1, returnableCandidate: true, excludeProductId: productId },
        })
        if (!wanted) return
        setFound(before => ({ rows: page > 1 ? withPage(before.rows, rows) : rows, total, pages }))
      } catch (failure) {
        if (!wanted) return
        setError(errorMessage(failure, 'Não foi possível buscar os produtos.'))
      }
      setBusy(false)
    }, typingPauseMs)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [open, question, productId])

  return {
    ...found,
    ...question,
    busy,
    error,
    type(search: string) {
      setFound(nothing)
      ask(now => ({ ...now, search, page: 1 }))
    },
    more: () => ask(now => ({ ...now, page: now.page + 1 })),
    again: () => ask(now => ({ ...now, attempt: now.attempt + 1 })),
  }
}

export type Candidates = ReturnType<typeof useCandidates>
