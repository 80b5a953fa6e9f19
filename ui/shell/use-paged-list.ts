import { useCallback, useEffect, useRef, useState } from 'react'
import { errorMessage } from './error-message'
import { kept } from './kept'
import { notify } from './kit/notices/notify'

export type PagedQuery = { search: string; page: number; pageSize: number }
type ListPage = { rows: { id: number | string }[]; total: number; page: number }

/** What any such list can be asked for and shows. */
export type PagedList<Row> = {
  query: PagedQuery
  ask(change: { page: number }): void
  load(): Promise<void>
  loading: boolean
  error: string
  /** Undefined until the first answer. */
  rows: Row[] | undefined
  total: number
  pages: number
}

/** A bare list, or one of ids, answers no question of a page. */
type Page<Answer> = Extract<Answer, ListPage>

type Options<Query, Known> = {
  /** What is typed: it is asked for once nobody types on. */
  typed?: readonly (keyof Query)[]
  typingPauseMs?: number
  /** What was listed here a moment ago: it stands there until the answer comes. */
  known?: Known
}

/** What a screen lists, a page at a time. Of several loads only the latest counts. */
export function usePagedList<Query extends PagedQuery, Answer extends object>(
  first: Query,
  request: (query: Query, requestId: string) => Promise<Answer>,
  { typed = ['search'], typingPauseMs = 400, known }: Options<Query, Page<Answer>> = {},
) {
  const [query, setQuery] = useState(first)
  const [found, setFound] = useState(known)
  const [loading, setLoading] = useState(!known)
  const [error, setError] = useState('')
  const latest = useRef({
    load: 0,
    query,
    request,
    typed,
    typingPauseMs,
    pause: undefined as ReturnType<typeof setTimeout> | undefined,
  })

  const load = useCallback(async (): Promise<void> => {
    const { current } = latest
    const mine = ++current.load
    clearTimeout(current.pause)
    setLoading(true)
    try {
      const answer = await current.request(current.query, String(mine))
      if (mine !== current.load || !isPage(answer)) return
      setError('')
      setFound(before => ({ ...answer, rows: kept(before?.rows ?? [], answer.rows) }))
      // There are fewer pages than before: the last one was answered.
      if (answer.page !== current.query.page) {
        current.query = { ...current.query, page: answer.page }
        setQuery(current.query)
      }
    } catch (failure) {
      if (mine !== current.load) return
      setError(errorMessage(failure))
      notify(errorMessage(failure), 'error')
    } finally {
      if (mine === current.load) setLoading(false)
    }
  }, [])

  /** A choice of what is listed. Anything but a page begins at the first one. */
  const ask = useCallback(
    (change: Partial<Query>) => {
      const { current } = latest
      current.query = { ...current.query, page: 1, ...change }
      setQuery(current.query)
      // What was asked before answers another question.
      current.load++
      clearTimeout(current.pause)
      setLoading(true)
      const isTyped = Object.keys(change).every(field => current.typed.includes(field as keyof Query))
      current.pause = setTimeout(load, isTyped ? current.typingPauseMs : 0)
    },
    [load],
  )

  useEffect(() => {
    const { current } = latest
    load()
    return () => {
      current.load++
      clearTimeout(current.pause)
    }
  }, [load])

  const total = found?.total ?? 0
  const pages = Math.max(1, Math.ceil(total / query.pageSize))
  return {
    query,
    ask,
    load,
    loading,
    error,
    found,
    rows: found?.rows as Page<Answer>['rows'] | undefined,
    total,
    pages,
  }
}

const isPage = <Answer extends object>(answer: Answer): answer is Page<Answer> => 'rows' in answer
