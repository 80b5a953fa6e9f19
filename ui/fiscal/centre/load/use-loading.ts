import { useRef, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { isRecord, recordOf } from '../../../../common/json'
import type { FiscalQueueRow } from '../../../../main/fiscal/types'
import { rendererApi } from '../../../shell/client'
import { useOnce } from '../../../shell/layout/use-once'
import { usePolling } from '../../../shell/layout/use-polling'
import { loadFiscalCenter } from './loader'
import { normalizeFiscalStatus } from './status'

type FiscalState = { uf: string; name?: string; ibge?: number }

/** All that the centre shows and nobody types: asked when it opens, and again on request. */
export function useLoading(takeConfig: (answer: Fields, copy: boolean) => void) {
  const [loading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const [status, setStatus] = useState<Fields>({ localSnapshot: true })
  const [readiness, setReadiness] = useState<Fields>({})
  const [states, setStates] = useState<readonly FiscalState[]>([])
  const [queue, setQueue] = useState<readonly FiscalQueueRow[]>([])
  const take = useRef(takeConfig)
  take.current = takeConfig
  /** The cloud was silent: until it speaks the set-up can only be looked at. */
  const silent = useRef(false)

  /** The pause of the tax office is asked for by itself. */
  const takeStatus = (answer: unknown) =>
    setStatus(({ globalBlock }) => ({ ...normalizeFiscalStatus(answer), globalBlock }))
  /** The cloud may know a state by its letters alone. */
  const takeStates = (given: unknown) =>
    setStates(now => {
      if (!Array.isArray(given) || !given.length) return now
      const known = new Map(now.map(state => [state.uf, state]))
      return given.map(state => ({ ...known.get(state.uf), ...state }))
    })

  const [centre] = useState(() =>
    loadFiscalCenter(rendererApi.invoke, {
      snapshot(answer: Fields) {
        take.current(answer, true)
        setStatus(now =>
          now.localSnapshot
            ? { ...normalizeFiscalStatus(answer.status), localSnapshot: true, globalBlock: answer.globalBlock }
            : now,
        )
        takeStates(answer.states)
        if (Array.isArray(answer.queue)) setQueue(answer.queue)
      },
      config(answer: Fields) {
        silent.current ||= !!answer.offlineFallback
        take.current(answer, !!answer.offlineFallback)
      },
      status(answer: Fields) {
        silent.current ||= !!answer.offlineFallback
        // Silence is told, and is no state of certificate or tax office.
        if (answer.offlineFallback) return
        takeStatus(answer)
        if (isRecord(answer.readiness)) setReadiness(answer.readiness)
      },
      readiness: setReadiness,
      states: (answer: Fields) => takeStates(answer.states),
      queue: setQueue,
      progress(running: boolean) {
        if (running) silent.current = false
        setLoading(running)
      },
      error: setError,
    }),
  )
  useOnce(() => {
    centre.load()
    return centre.dispose
  })

  usePolling(async () => {
    try {
      const { globalBlock } = await rendererApi.invoke('fiscal:status')
      setStatus(now => ({ ...now, globalBlock }))
    } catch {
      // Ten seconds later it is asked again.
    }
  }, 10_000)
  usePolling(async () => {
    if (silent.current) await centre.load()
  }, 20_000)

  return {
    loading,
    error,
    load: centre.load,
    status,
    /** In place of what only the cloud knows, until it has answered. */
    unanswered: status.localSnapshot ? (loading ? 'Consultando…' : 'Sem resposta do Cloud') : '',
    readiness,
    states,
    queue,
    setQueue,
    /** A test has just reached the tax office. */
    reached: (sefaz: Fields) =>
      setStatus(now => ({
        ...now,
        checks: { ...recordOf(now.checks), sefaz: true },
        sefaz: { ...sefaz, connected: true },
      })),
    /** After a save: what it changed for certificate and readiness. What does not come leaves things as they are. */
    refresh(config: Fields) {
      rendererApi.invoke('fiscal:cloud-status').then(
        answer => !recordOf(answer).offlineFallback && takeStatus(answer),
        () => {},
      )
      rendererApi.invoke('fiscal:readiness', config).then(
        answer => setReadiness(recordOf(answer)),
        () => {},
      )
    },
  }
}
