/*
 * Holds the state and the actions behind the receipt printer's settings: a draft being edited, the
 * baseline last read or saved, and what is known of the connected printers. Loading and saving
 * both end in a merge that moves the baseline without losing what was typed meanwhile. The
 * completed payload is computed once per draft and serves the save and both kinds of preview.
 * Tests store the settings before they print.
 */
import { useCallback, useMemo, useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import type { SettingValues } from '../../settings/form/draft'
import type { SettingsForm } from '../../settings/form/form'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { useOnce } from '../../shell/layout/use-once'
import { readSettings } from '../../shell/settings/read-settings'
import { useRun } from '../../shell/use-run'
import { rebaseDraft } from '../../shell/words/settings'
import { printerSettingsPayload, printerTrial } from './payload'
import { applyEconomicMode, withConsequences } from './rules'
import { usePreview } from './use-preview'

export type PrinterStatus = ResultOf<'printer:status'>

/** What is connected to this computer, as far as the last look told. */
export type Connected = {
  printers: ResultOf<'printer:list'>['printers']
  ports: ResultOf<'printer:serial:ports'>
  /** Why the printers could not be listed. */
  lookupError: string
  status: PrinterStatus | null
}

const defaultPrinter = 'a impressora padrão do Windows'

/** The receipt printer of this computer under somebody's hands. Nothing holds before it is saved; a test saves first. */
export function usePrinterSettings() {
  // Draft and baseline share one state so that they change in the same step. A null baseline means
  // that nothing has been loaded yet.
  const [{ draft, baseline }, setFields] = useState<{ draft: SettingValues; baseline: SettingValues | null }>({
    draft: {},
    baseline: null,
  })
  const [connected, setConnected] = useState<Connected>({ printers: [], ports: [], lookupError: '', status: null })
  const { busy, run, failure } = useRun()
  const sent = useMemo(() => printerSettingsPayload(draft), [draft])
  // Null until the first load, so that no preview is drawn from mere defaults.
  const preview = usePreview(baseline && sent)

  /** Takes over fresh values. Whatever was typed after `since` stays to be saved. */
  const merge = useCallback((fresh: SettingValues, since?: SettingValues) => {
    // Without a given starting point the last baseline serves, and before the first load an empty
    // one.
    setFields(now => rebaseDraft<SettingValues>(now.draft, since ?? now.baseline ?? {}, fresh))
  }, [])

  // Lays the changes over the newest draft, whichever render the call comes from.
  const change = useCallback(
    (changes: SettingValues) => setFields(now => ({ ...now, draft: { ...now.draft, ...changes } })),
    [],
  )

  const load = () =>
    run('load', async () => {
      // Started but not awaited yet, so that the settings are read meanwhile and the form need not
      // wait for a slow list of printers. Serial ports that cannot be listed count as none; a
      // failing printer list fails the load.
      const listed = Promise.all([
        rendererApi.invoke('printer:list'),
        rendererApi.invoke('printer:serial:ports').catch(() => []),
      ])
      merge(await readSettings())
      const [{ printers, lookupError }, ports] = await listed
      // What it says of the printers is as new as their list.
      const status = await rendererApi.invoke('printer:status')
      // The error from the list goes first; that of the status is used where the list had none.
      setConnected({ printers, ports, lookupError: lookupError || status.lookupError, status })
    })
  useOnce(() => {
    load()
  })

  async function store() {
    // The draft that is being sent, kept for the merge: a key typed while the save is under way
    // differs from it and remains an unsaved change.
    const since = draft
    const { settings } = await rendererApi.invoke('printer:profile:save', sent)
    merge(settings, since)
    // Asked again because the saved settings may have changed it; printers and ports stay as last
    // listed.
    setConnected({ ...connected, status: await rendererApi.invoke('printer:status') })
  }

  const actions = {
    load,
    economise: () => change(applyEconomicMode(draft)),
    save: () =>
      run('save', async () => {
        await store()
        notify('Configuração de impressão salva neste computador')
      }),
    test: () =>
      run('test', async () => {
        await store()
        // draft is the one of the render in which the action began, hence the same that store has
        // just sent. If storing fails, this line is not reached.
        const { warning, printerName } = await rendererApi.invoke('printer:test', printerTrial(draft))
        if (warning) notify(warning, 'warning')
        else notify(`Teste enviado para ${printerName || draft.printer_name || defaultPrinter}`)
      }),
    testSale: () =>
      run(
        'test-sale',
        async () => {
          await store()
          const { warning, printerName, filePath } = await rendererApi.invoke('printer:test-sale')
          // The printer that the answer names goes first, then the chosen one, then the words for
          // the Windows default.
          const printer = printerName || draft.printer_name || defaultPrinter
          // With a file path the receipt went into a file, and there is no paper to look at.
          const check = filePath ? '' : ' Confira o papel inteiro.'
          if (warning) notify(warning, 'warning')
          else notify(`Cupom da última venda enviado para ${printer}.${check}`)
        },
        'Não foi possível testar o cupom de venda.',
      ),
    refreshPreview: () =>
      run('preview', async () => {
        // Sends the unsaved settings at once, without the pause of the automatic preview.
        const { html, sample } = await rendererApi.invoke('printer:preview', { settings: sent })
        preview.show(html)
        notify(sample ? 'Prévia de demonstração atualizada' : 'Prévia atualizada com a última venda')
      }),
    // Runs outside run, so it does not count as busy and has to report its own failure.
    async openPreferences() {
      try {
        await rendererApi.invoke('printer:open-preferences', { printerName: draft.printer_name ?? '' })
      } catch (error) {
        notify(errorMessage(error), 'error')
      }
    },
  }

  const form: SettingsForm = useMemo(
    () => ({
      // An empty value gives the fallback here, whereas raw below lets a caller tell an empty
      // value from a missing one.
      text: (key, otherwise = '') => draft[key] || otherwise,
      raw: key => draft[key],
      // Missing and empty count as equal, so a field that was filled and cleared again is not
      // shown as changed.
      isChanged: key => (draft[key] ?? '') !== (baseline?.[key] ?? ''),
      // The consequences are worked out from the draft before the change, which is how a newly
      // picked printer name can be told from the old one.
      set: changes => change(withConsequences(draft, changes, connected.printers)),
      adopt: stored => merge(stored),
      say: notify,
    }),
    [draft, baseline, connected.printers, change, merge],
  )

  return { form, loaded: baseline !== null, failure: failure.message, connected, busy, preview, ...actions }
}
