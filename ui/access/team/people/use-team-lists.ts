/*
 * Loads a page of employees and a page of audit entries together and keeps the filters of both. A
 * changed filter makes a new `question`, that makes a new `reload`, and the effect runs it; search
 * text is debounced first. The counter in `latest` numbers the loads, so that only the newest may
 * write its results.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { useDebouncedValue } from '../../../shell/use-debounced-value'
import type { Employee } from './employee'

export type AuditEntry = Extract<ResultOf<'audit:list'>, readonly unknown[]>[number]

type Rows<Row> = { rows: Row[]; total: number; page: number }
type Paged<Row, Summary> = Rows<Row> & { summary: Summary }
type People = Paged<Employee, { active: number; managers: number; pinsReady: number }>

const peopleFilters = { page: 1, pageSize: 20, search: '', role: '', active: '' }
const actionFilters = { page: 1, pageSize: 10, search: '', userId: 0 }

/** The employees and the audit trail beside them, read together, so that both tell of the same moment. */
export function useTeamLists() {
  const [people, setPeople] = useState<People>()
  const [actions, setActions] = useState<Rows<AuditEntry>>()
  const [filters, setFilters] = useState(peopleFilters)
  const [actionsFilters, setActionsFilters] = useState(actionFilters)
  const [busy, setBusy] = useState(true)
  const latest = useRef(0)

  // A string because useCallback compares dependencies by identity: equal filters give an equal
  // string and no new load, whereas a fresh object would start one on every render.
  const question = JSON.stringify([
    { ...filters, search: useDebouncedValue(filters.search) },
    { ...actionsFilters, search: useDebouncedValue(actionsFilters.search) },
  ])
  const reload = useCallback(async () => {
    const mine = ++latest.current
    const requestId = String(mine)
    const [who, what] = JSON.parse(question) as [typeof peopleFilters, typeof actionFilters]
    setBusy(true)
    try {
      const [employees, entries] = await Promise.all([
        rendererApi.invoke('operator:list', { ...who, requestId }),
        rendererApi.invoke('audit:list', { ...what, requestId }),
      ])
      // If load 4 starts while 3 is still out, the answer to 3 is dropped here, and its error and
      // busy reset are skipped below.
      if (mine !== latest.current) return
      // Asked for a page, both answer with one: with another, when the one asked for has gone meanwhile.
      const found = employees as People
      const done = entries as Rows<AuditEntry>
      setPeople(found)
      setActions(done)
      // When page 5 was asked for and page 4 came back, the filter moves to 4, which changes the
      // question and causes one more load. Returning `now` itself avoids that when the pages
      // agree.
      setFilters(now => (now.page === found.page ? now : { ...now, page: found.page }))
      setActionsFilters(now => (now.page === done.page ? now : { ...now, page: done.page }))
    } catch (failure) {
      if (mine === latest.current) notify(errorMessage(failure, 'Não foi possível carregar os funcionários.'), 'error')
    }
    if (mine === latest.current) setBusy(false)
  }, [question])

  useEffect(() => {
    reload()
    return () => {
      // Makes a pending load stale on unmount or before the next question, so it can no longer
      // write state.
      latest.current++
    }
  }, [reload])

  return {
    people,
    actions,
    busy,
    reload,
    filters,
    /** Another filter begins at the first page. */
    filter: (change: Partial<typeof peopleFilters>) => setFilters(now => ({ ...now, page: 1, ...change })),
    clear: () => setFilters(({ pageSize }) => ({ ...peopleFilters, pageSize })),
    actionsFilters,
    // `change` is spread last, so { page: 3 } goes to page 3 while { userId: 7 } starts again at
    // page 1.
    filterActions: (change: Partial<typeof actionFilters>) =>
      setActionsFilters(now => ({ ...now, page: 1, ...change })),
  }
}

export type TeamLists = ReturnType<typeof useTeamLists>
