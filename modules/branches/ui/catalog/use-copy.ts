import { useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import type { CopiedBatch } from '../../main/records/copies'
import type { Kind } from './rows'

const batchSize = 25

export type CopyReport = {
  done: number
  total: number
  created: number
  reused: number
  errors: CopiedBatch['errors']
  /** Why it ended before its end. */
  error: string
}

/** A long copy, a batch at a time. It stops after the one that is under way; what was copied stays. */
export function useCopy(onDone: () => void) {
  const [report, setReport] = useState<CopyReport>()
  const [copying, setCopying] = useState(false)
  const stop = useRef(false)
  const [stops, setStops] = useState(false)

  // Whoever goes elsewhere ends it.
  useEffect(
    () => () => {
      stop.current = true
    },
    [],
  )

  async function copy({ ids, source, kind }: { ids: readonly number[]; source: string; kind: Kind }) {
    stop.current = false
    setStops(false)
    let now: CopyReport = { done: 0, total: ids.length, created: 0, reused: 0, errors: [], error: '' }
    setReport(now)
    setCopying(true)
    try {
      for (let at = 0; at < ids.length && !stop.current; at += batchSize) {
        const batch = ids.slice(at, at + batchSize)
        const goesOn = at + batchSize < ids.length
        const { rows, errors, created, reused } = await rendererApi.invoke('branches:copyBatch534', {
          ...{ source, kind, goesOn },
          ids: batch,
        })
        now = {
          ...now,
          done: now.done + rows.length + errors.length,
          created: now.created + created,
          reused: now.reused + reused,
          errors: [...now.errors, ...errors],
        }
        setReport(now)
      }
    } catch (failure) {
      setReport({ ...now, error: errorMessage(failure, 'Não foi possível concluir.') })
    }
    setCopying(false)
    onDone()
  }

  return {
    copy,
    copying,
    report,
    closeReport: () => setReport(undefined),
    /** Somebody has asked for its end; the batch under way is still finished. */
    stops,
    stopSoon() {
      stop.current = true
      setStops(true)
    },
  }
}

export type Copy = ReturnType<typeof useCopy>
