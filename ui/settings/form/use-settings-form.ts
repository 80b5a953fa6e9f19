/*
 * Keeps the settings as two sets of values, the draft under edit and the baseline it is compared
 * with, and carries both through loading, saving and reloading. Fresh values from a read, a push
 * or a save pass through merge, which rebases the draft so that unsaved edits can outlive them. A
 * shared counter lets load and reload drop an answer that something newer has overtaken. Fields
 * work through the memoised form object, while the screen around them gets the status, the count
 * of changes and the actions.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { firePageEvent } from '../../shell/page-events'
import { readSettings } from '../../shell/settings/read-settings'
import { rebaseDraft } from '../../shell/words/settings'
import { changedKeys, hasInvalidColor, invalidColorText, type SettingValues, saveOf } from './draft'
import type { SettingsForm } from './form'

type Fields = { draft: SettingValues; baseline: SettingValues; loaded: boolean }

/** The company's settings under the hands of one person: loaded, changed, saved, and kept up to date meanwhile. */
export function useSettingsForm() {
  const [{ draft, baseline, loaded }, setFields] = useState<Fields>({ draft: {}, baseline: {}, loaded: false })
  const [saving, setSaving] = useState(false)
  const [status, setStatus] = useState('')
  /** An answer counts only as long as nothing newer was asked or saved. */
  const generation = useRef(0)

  /** Takes over fresh values. `since` is what they know of: whatever was typed after that stays to be saved. */
  const merge = useCallback((fresh: SettingValues, since?: SettingValues) => {
    // Whoever was faster than the first answer has changed what it names.
    setFields(now => ({
      ...rebaseDraft(now.draft, since ?? (now.loaded ? now.baseline : fresh), fresh),
      loaded: true,
    }))
  }, [])

  // Takes a number before reading and compares it afterwards: if two loads run as 1 and 2, the
  // answer to 1 finds the counter at 2 and is dropped, as is its error.
  const load = useCallback(async () => {
    const mine = ++generation.current
    try {
      const fresh = await readSettings()
      if (mine === generation.current) merge(fresh)
    } catch (failure) {
      if (mine === generation.current)
        setStatus(`Não foi possível carregar as configurações: ${errorMessage(failure, 'sem resposta')}`)
    }
  }, [merge])

  useEffect(() => {
    load()
    return () => {
      // Raising the counter on unmount makes a read still under way outdated, so it neither merges
      // nor reports.
      generation.current++
    }
  }, [load])
  usePush('settings:host-managed-changed', load)
  usePush('branding:sync-status', upload =>
    setStatus(
      upload?.ok
        ? 'Dados da empresa sincronizados com o Cloud.'
        : `Dados salvos no computador. Sincronização pendente: ${upload?.error || 'sem conexão'}`,
    ),
  )

  async function save() {
    // Before the first load the baseline is empty, so there would be nothing true to compare the
    // draft with.
    if (saving || !loaded) return
    if (hasInvalidColor(draft)) return notify(invalidColorText, 'error')
    // Typing goes on during the request; merging against this snapshot tells what was sent from
    // what was typed later.
    const sent = draft
    setSaving(true)
    setStatus('Salvando no computador...')
    try {
      const answer = await rendererApi.invoke('settings:save', saveOf(sent, baseline))
      // A read begun before the save may carry the older values, so its answer must no longer
      // count.
      generation.current++
      merge(answer.settings, sent)
      firePageEvent('quorvo:settings-changed', {
        tablesCommandsEnabled: sent.tables_commands_enabled !== '0',
        restaurantKitchenEnabled: sent.restaurant_kitchen_enabled === '1',
      })
      const message = answer.syncing
        ? 'Salvo no computador. Sincronizando com o Cloud em segundo plano.'
        : 'Salvo no computador. A sincronização ocorrerá quando houver internet.'
      setStatus(message)
      notify(message)
    } catch (failure) {
      const message = errorMessage(failure, 'Não foi possível salvar as configurações.')
      setStatus(message)
      notify(message, 'error')
    } finally {
      setSaving(false)
    }
  }

  const dirty = changedKeys(draft, baseline).length

  async function reload() {
    const question = 'Descartar as alterações gerais não salvas e carregar os valores salvos neste computador?'
    if (dirty > 0 && !(await confirmAction(question))) return
    // The number is taken after the question, so a load started while the dialog was open is
    // outdated too.
    const mine = ++generation.current
    try {
      const fresh = await readSettings()
      if (mine !== generation.current) return
      // Unlike merge, this replaces both sides with the same object, which drops the edits and
      // brings dirty to 0.
      setFields({ draft: fresh, baseline: fresh, loaded: true })
      setStatus('Valores salvos recarregados.')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível carregar as configurações.'), 'error')
    }
  }

  const form: SettingsForm = useMemo(
    () => ({
      text: (key, otherwise = '') => draft[key] || otherwise,
      raw: key => draft[key],
      // A key that was never stored equals an emptied one: undefined against '' is no change, ''
      // against '5' is.
      isChanged: key => (draft[key] ?? '') !== (baseline[key] ?? ''),
      set: changes => setFields(now => ({ ...now, draft: { ...now.draft, ...changes } })),
      adopt(stored, keys) {
        const taken = Object.fromEntries(keys.map(key => [key, stored[key] ?? '']))
        generation.current++
        // With the same values on both sides, the adopted keys show no difference, while other
        // edits still do.
        setFields(now => ({
          ...rebaseDraft({ ...now.draft, ...taken }, { ...now.baseline, ...taken }, stored),
          loaded: true,
        }))
      },
      say: setStatus,
    }),
    [draft, baseline],
  )

  return { form, draft, loaded, saving, status, dirty, save, reload }
}
