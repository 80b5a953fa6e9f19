import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { ChannelName, PayloadOf, ResultOf } from '../../main/program/channels'
import { rendererApi, type Sent } from './client'
import { askedField, errorMessage } from './error-message'

export type RequestState<Data> = {
  data: Data | undefined
  /** The sentence for the operator, or an empty text. */
  error: string
  busy: boolean
  reload(): void
}

/**
 * Asks when the component appears, when the payload changes and on `reload`. What came before stays in sight until the
 * new answer is there; where another record must not show the old one meanwhile, give the component a `key`.
 */
export function useRequest<C extends ChannelName>(channel: C, payload?: PayloadOf<C>): RequestState<ResultOf<C>> {
  const question = JSON.stringify([channel, payload as unknown])
  const [state, setState] = useState<{ data?: ResultOf<C>; error: string; busy: boolean; question: string }>({
    error: '',
    busy: true,
    question,
  })
  const latest = useRef(0)

  const ask = useCallback(async () => {
    const mine = ++latest.current
    const [name, sent] = JSON.parse(question) as [C, Sent<C>[0]]
    setState(({ data }) => ({ data, error: '', busy: true, question }))
    try {
      const data = await rendererApi.invoke(name, sent ?? undefined)
      if (mine === latest.current) setState({ data, error: '', busy: false, question })
    } catch (failure) {
      const error = errorMessage(failure)
      if (mine === latest.current) setState(({ data }) => ({ data, error, busy: false, question }))
    }
  }, [question])

  useEffect(() => {
    ask()
    return () => {
      // An answer to what nobody asks any more is dropped.
      latest.current++
    }
  }, [ask])

  // In the drawing in which the question changes it is not asked yet, but what stands there no longer answers it.
  const busy = state.busy || state.question !== question
  return { data: state.data, error: state.error, busy, reload: ask }
}

export type Action<C extends ChannelName> = {
  /** Never fails: a failure stands in `error`, and the answer is then undefined. Pressed twice, it runs once. */
  (...payload: Sent<C>): Promise<ResultOf<C> | undefined>
  busy: boolean
  error: string
  /** The field that puts the failure right, such as the one for a PIN. */
  asks: string
}

/** Something that a person does: called by a click, with `busy` and `error` to show beside it. */
export function useAction<C extends ChannelName>(channel: C, onDone?: (result: ResultOf<C>) => void): Action<C> {
  const [state, setState] = useState({ busy: false, error: '', asks: '' })
  const running = useRef(false)
  const done = useRef(onDone)
  done.current = onDone

  // One function for the component's whole life, so that an effect may depend on it.
  const run = useMemo(
    () =>
      (async (...payload: Sent<C>) => {
        if (running.current) return undefined
        running.current = true
        setState({ busy: true, error: '', asks: '' })
        let result: ResultOf<C>
        try {
          result = await rendererApi.invoke(channel, ...payload)
        } catch (failure) {
          setState({ busy: false, error: errorMessage(failure), asks: askedField(failure) })
          return undefined
        } finally {
          running.current = false
        }
        setState({ busy: false, error: '', asks: '' })
        done.current?.(result)
        return result
      }) as Action<C>,
    [channel],
  )
  return Object.assign(run, state)
}
