/*
 * Fetches the hub's figures from three channels at once, repeats that by polling, and offers a
 * reload by hand. Polling and reload both go through the same load function, so two runs can
 * overlap; a turn counter held in a ref lets only the newest one write state or report a failure.
 * The last summary is held there too and handed to the next request.
 */
import { useEffect, useRef, useState } from 'react'
import type { FullDashboard } from '../../../common/reports/dashboard'
import type { ResultOf } from '../../../main/program/channels'
import { askAgain } from '../../reports/ask-again'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { usePolling } from '../../shell/layout/use-polling'

const everyMs = 45_000

/** What stands on the cards of the hub. */
export type HubFigures = {
  /** Nothing for whoever may see no figures. */
  day: FullDashboard | undefined
  customers: number
  openQuotes: number
}

/**
 * Only the totals are read from the list answers, never the rows, so a small first page is enough.
 */
const firstPage = { page: 1, pageSize: 10 }

/** The figures of the hub. What another subsystem cannot tell is 0: only the day itself must be there. */
export function useHub() {
  const [figures, setFigures] = useState<HubFigures>()
  const [busy, setBusy] = useState(false)
  const [at, setAt] = useState<Date>()
  // A ref, because changing the turn or the summary must not cause a render.
  const latest = useRef({ turn: 0, summary: null as ResultOf<'dashboard:summary'> | null })

  async function load(): Promise<void> {
    const { current } = latest
    // If run 1 is still waiting when run 2 starts, the counter stands at 2, and run 1 is dropped
    // when it answers.
    const turn = ++current.turn
    try {
      const [summary, customers, openQuotes] = await Promise.all([
        askAgain(current.summary, known => rendererApi.invoke('dashboard:summary', { period: 'today', known })),
        rendererApi
          .invoke('customers:overview', { ...firstPage, statusFilter: 'all', debtFilter: 'all', sort: 'debt_desc' })
          .then(
            answer => ('rows' in answer ? answer.total : 0),
            () => 0,
          ),
        rendererApi.invoke('quotes:list', { ...firstPage, status: 'all' }).then(
          ({ summary }) => summary.open,
          () => 0,
        ),
      ])
      if (turn !== current.turn) return
      current.summary = summary
      // A summary without its management part leaves day undefined, which readers of the figures
      // must allow for.
      const day = summary.management ? (summary as FullDashboard) : undefined
      setFigures(before => kept(before, { day, customers, openQuotes }))
      setAt(new Date())
    } catch (failure) {
      if (turn === current.turn) notify(errorMessage(failure, 'Não foi possível atualizar a retaguarda.'), 'error')
    }
  }
  usePolling(load, everyMs)
  // Whoever has left hears of no failure.
  useEffect(
    () => () => {
      latest.current.turn++
    },
    [],
  )

  async function reload() {
    setBusy(true)
    // load catches a failed request itself, so busy is cleared after a failure too.
    await load()
    setBusy(false)
  }
  return { figures, busy, at, reload }
}
