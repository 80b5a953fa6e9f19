/*
 * Loads the colours of this computer, shows each choice at once and leaves the writing to a saver
 * that lives as long as the component. The saver holds the draft and reports back through
 * callbacks, which update the state and repaint the page. An open flag tells those callbacks
 * whether the screen is still there, since an answer may come after it has closed.
 */
import { useEffect, useRef, useState } from 'react'
import { isHexColor, type TenantColors } from '../../../common/company/tenant-colors'
import { createAppearanceSaver508 } from '../../shell/appearance/appearance-saver'
import { applyAppearance, applyBrandPalette } from '../../shell/appearance/apply'
import { type Branding, saveBrandingCache } from '../../shell/appearance/branding'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { notify as notifyType } from '../../shell/kit/notices/notify'
import { invalidColorText } from '../form/draft'

/** This computer's own colours: each is saved as soon as it is chosen, also when the screen closes meanwhile. */
export function useLocalColors(notify: typeof notifyType) {
  const [values, setValues] = useState<TenantColors | null>(null)
  // The last confirmed colours; comparing values with them gives the number of changes.
  const [saved, setSaved] = useState<TenantColors | null>(null)
  const [branding, setBranding] = useState<Branding | null>(null)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const open = useRef(true)

  // The initialiser runs once per mount, so one saver keeps the draft across renders; its
  // callbacks hold the notify of the first render.
  const [saver] = useState(() =>
    createAppearanceSaver508({
      invoke: (channel, payload) => rendererApi.invoke(channel, payload as never),
      onBusy: setBusy,
      onSaved(answer, latest, reset) {
        const confirmed = saveBrandingCache(answer.branding)
        setBranding(confirmed)
        setSaved(answer.values)
        setError('')
        // An answer may be overtaken by a newer choice: then the draft stays in the editor and on
        // the page, and only saved and branding move on.
        const draft = saver.draft()
        if (latest || !draft) setValues(answer.values)
        if (latest || !open.current || !draft) applyBrandPalette(confirmed)
        else applyAppearance(draft)
        if (reset) notify('Cores do Host aplicadas neste caixa.')
      },
      onError(failure) {
        const message = errorMessage(failure, 'sem resposta')
        // A closed screen has no place for the message, so it goes out as a notice.
        if (open.current) setError(message)
        else notify(`Não foi possível salvar as cores: ${message}`, 'error')
      },
    }),
  )

  // Kept in state for a stable identity; a new function on every render would run the effect below
  // again and dispose of the saver.
  const [load] = useState(() => async () => {
    setError('')
    try {
      const answer = await rendererApi.invoke('appearance:local:get')
      if (!open.current) return
      saver.load(answer.values)
      setValues(answer.values)
      setSaved(answer.values)
      setBranding(saveBrandingCache(answer.branding))
      applyBrandPalette(answer.branding)
    } catch (failure) {
      if (open.current) setError(errorMessage(failure, 'Não foi possível carregar as cores.'))
    }
  })

  useEffect(() => {
    open.current = true
    load()
    return () => {
      open.current = false
      saver.dispose()
    }
  }, [load, saver])

  return {
    values,
    branding,
    busy,
    error,
    changes:
      values && saved ? Object.entries(values).filter(([key, color]) => color !== saved[key as never]).length : 0,
    load,
    change(next: (before: TenantColors) => TenantColors) {
      // The saver's draft goes first and the rendered values only fill in, so values must have
      // loaded before the first change.
      const draft = next(saver.draft() ?? values!)
      saver.update(draft)
      setValues(draft)
    },
    save() {
      if (Object.values(saver.draft() ?? {}).every(isHexColor)) saver.flush()
      else notify(invalidColorText, 'error')
    },
    reset: () => void saver.flush(true),
  }
}
