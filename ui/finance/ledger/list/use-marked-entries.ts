import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { LedgerEntry } from '../../../../common/finance/ledger'
import { rendererApi } from '../../../shell/client'
import type { Run } from '../../../shell/use-run'
import { isOpenEntry } from '../entry'
import { wholeFilter } from './filters'
import type { LedgerList } from './use-ledger-list'

type Marked = ReadonlyMap<number, LedgerEntry>
const none: Marked = new Map()
const byId = (entries: readonly LedgerEntry[]): Marked => new Map(entries.map(entry => [entry.id, entry]))

/**
 * The ticked entries, over all pages of a question, each as the operator saw it last: what is paid is compared with that.
 * Another question begins with none.
 */
export function useMarkedEntries({ request, rows }: LedgerList, run: Run) {
  const [entries, set] = useState(none)
  const asked = useRef(0)
  const question = JSON.stringify(wholeFilter(request))

  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is what changes.
  useEffect(() => {
    asked.current++
    set(none)
  }, [question])

  useEffect(() => {
    set(known => {
      const seen = rows?.filter(row => known.has(row.id) && known.get(row.id) !== row) ?? []
      return seen.length ? new Map([...known, ...byId(seen)]) : known
    })
  }, [rows])

  /** Every entry of the question as it is now; undefined where another one was asked meanwhile. */
  const findAll = useCallback(async () => {
    const mine = ++asked.current
    const answer = await rendererApi.invoke('finance:list', { ...JSON.parse(question), selection: true })
    return mine === asked.current ? answer.rows : undefined
  }, [question])

  /** Ticks the whole question, or what of it the action is for. */
  const markAll = useCallback(
    (isWanted: (entry: LedgerEntry) => boolean = () => true) =>
      run('select', async () => {
        const found = (await findAll())?.filter(isWanted)
        if (found) set(byId(found))
        return found
      }),
    [run, findAll],
  )

  /** After a refused payment: what is still open stays ticked, with what it comes to now. */
  const lookAgain = useCallback(
    () =>
      run('select', async () => {
        const found = byId(((await findAll()) ?? []).filter(isOpenEntry))
        set(known => byId([...known.keys()].flatMap(id => found.get(id) ?? [])))
      }),
    [run, findAll],
  )

  return {
    entries: useMemo(() => [...entries.values()], [entries]),
    ids: useMemo(() => new Set(entries.keys()), [entries]),
    /** A page of boxes was changed. */
    markIds: (ids: ReadonlySet<number>) =>
      set(known => byId([...ids].flatMap(id => known.get(id) ?? rows?.find(row => row.id === id) ?? []))),
    mark: (entries: readonly LedgerEntry[]) => set(byId(entries)),
    markAll,
    lookAgain,
  }
}
export type MarkedEntries = ReturnType<typeof useMarkedEntries>
