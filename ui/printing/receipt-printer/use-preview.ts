/*
 * Keeps a rendered receipt in step with changing settings. Each change of content starts a timer,
 * and when it runs out the main process is asked for the HTML. A running number marks the newest
 * request, so a late answer to an older one is dropped.
 */
import { useEffect, useRef, useState } from 'react'
import type { SettingValues } from '../../settings/form/draft'
import { rendererApi } from '../../shell/client'

export type PreviewState = 'loading' | 'saving' | 'saved' | 'error'

const pauseMs = 350

/** The receipt as the given settings would print it, a moment after the last change. Null asks for nothing yet. */
export function usePreview(settings: SettingValues | null) {
  const [html, setHtml] = useState('')
  const [state, setState] = useState<PreviewState>('loading')
  const latest = useRef(0)
  // Set after the first success: until then requests go out without delay, afterwards they wait
  // 350 ms for the typing to pause.
  const shown = useRef(false)
  // The effect depends on this text and not on the object, so a new object with the same content
  // asks for nothing.
  const question = JSON.stringify(settings)

  useEffect(() => {
    const asked: SettingValues | null = JSON.parse(question)
    if (!asked) return
    const mine = ++latest.current
    setState('saving')
    const timer = setTimeout(
      async () => {
        try {
          const { html } = await rendererApi.invoke('printer:preview', { settings: asked })
          if (mine !== latest.current) return
          shown.current = true
          setHtml(html)
          setState('saved')
        } catch {
          if (mine === latest.current) setState('error')
        }
      },
      shown.current ? pauseMs : 0,
    )
    return () => {
      clearTimeout(timer)
      // Clearing the timer does not stop a request already under way; raising the number makes its
      // answer, or its failure, count for nothing, also after unmounting.
      latest.current++
    }
  }, [question])

  // With show, HTML fetched elsewhere can be put on display; it leaves the state as it is.
  return { html, state, show: setHtml }
}
