/*
 * Holds what the equipment screen shows and does: the settings as edited and as stored, the serial
 * ports, the scale and the printers. Edits go into `draft`; what differs from `baseline` is sent
 * on saving, and `settle` then takes over the stored values. The state of the scale comes both
 * from pushed messages and from the answers to actions, and `hear` reduces both to what is shown.
 * Actions inside `run` set `busy`; cancelling a search stays outside, so that it works while the
 * search runs.
 */
import { useCallback, useMemo, useState } from 'react'
import type { SettingKey, SwitchKey } from '../../common/settings/table'
import { isSwitchedOn } from '../../common/settings/values'
import type { ResultOf } from '../../main/program/channels'
import { changedKeys, type SettingValues } from '../settings/form/draft'
import type { SettingsForm } from '../settings/form/form'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { usePush } from '../shell/layout/live/use-push'
import { useOnce } from '../shell/layout/use-once'
import { readSettings } from '../shell/settings/read-settings'
import { useRun } from '../shell/use-run'
import { rebaseDraft } from '../shell/words/settings'
import { isOfConnection, withConsequences } from './scale/connection'
import { type ShownScale, shownScale } from './scale/shown'

export type Port = ResultOf<'scale:ports'>['ports'][number]
export type PrinterState = Partial<ResultOf<'printer:status'>> & { count: number }

const switches = [
  'drawer_enabled',
  'drawer_auto_cash',
  'scale_enabled',
  'scale_auto_add',
] as const satisfies readonly SwitchKey[]

/** Whatever was stored of them once, it is "1" or "0" from now on. */
const switchTexts = (values: SettingValues): SettingValues =>
  Object.fromEntries(switches.map(key => [key, isSwitchedOn(key, values[key]) ? '1' : '0']))

/**
 * A missing value becomes "", as in `isChanged`, so a key without a value is sent as empty text
 * and not as undefined.
 */
const pick = (values: SettingValues, keys: readonly SettingKey[]): SettingValues =>
  Object.fromEntries(keys.map(key => [key, values[key] ?? '']))

export type Equipment = ReturnType<typeof useEquipment>

/** What hangs on this computer, under somebody's hands. Nothing holds before it is saved; a test saves first. */
export function useEquipment() {
  // Draft and baseline share one state, so an edit and a takeover work on a pair that belongs
  // together. A null baseline means that the settings have not been read yet; `loaded` is false
  // until then.
  const [{ draft, baseline }, setFields] = useState<{ draft: SettingValues; baseline: SettingValues | null }>({
    draft: {},
    baseline: null,
  })
  const [ports, setPorts] = useState<readonly Port[]>([])
  const [scale, setScale] = useState<ShownScale>(shownScale({}))
  const [printer, setPrinter] = useState<PrinterState>({ configured: false, found: true, count: 0 })
  const { busy, run, failure } = useRun()

  /** A scale speaks twenty times a second, and mostly says the same. */
  const hear = useCallback((status: Parameters<typeof shownScale>[0]) => {
    const next = shownScale(status)
    // Returning the old object lets React skip the render. The comparison relies on `shownScale`
    // building its keys in a fixed order, and a field that differs with each reading would defeat
    // it.
    setScale(before => (JSON.stringify(before) === JSON.stringify(next) ? before : next))
  }, [])
  usePush('scale:status', hear)

  /** Takes over what is stored now. What was edited and not `sent` stays to be saved. */
  const settle = useCallback(
    (fresh: SettingValues, sent: SettingValues = {}) =>
      setFields(now => rebaseDraft<SettingValues>(now.draft, { ...now.baseline, ...sent }, fresh)),
    [],
  )

  // Each call catches its own failure, so callers can start this without awaiting it. A failed
  // list counts as no printers.
  async function lookAtPrinters() {
    const { printers } = await rendererApi.invoke('printer:list').catch(() => ({ printers: [] }))
    // What it says of the printers is as new as their list.
    const status = await rendererApi.invoke('printer:status').catch(() => ({ configured: false, found: true }))
    setPrinter({ ...status, count: printers.length })
  }

  // Asks for ports and status side by side and turns a failure of either into text. The scale's
  // own error comes first; that of the port list is shown only when there is no other. The ports
  // are also returned, because the `ports` state of the running render is still the old one.
  async function lookAtScale() {
    const [listed, status] = await Promise.all([
      rendererApi.invoke('scale:ports').catch(error => ({ ports: [], error: errorMessage(error) })),
      rendererApi.invoke('scale:status').catch(error => ({ connected: false, lastError: errorMessage(error) })),
    ])
    setPorts(listed.ports)
    hear({ ...status, lastError: status.lastError || ('error' in listed && listed.error) || '' })
    return listed.ports
  }

  const load = () =>
    run('load', async () => {
      // Windows may take seconds to list its printers, and nothing else waits for them.
      lookAtPrinters()
      // Started before the settings are read and awaited after them, so neither waits for the
      // other, yet 'load' ends only when both are done.
      const scaleSeen = lookAtScale()
      settle(await readSettings())
      await scaleSeen
    })
  useOnce(() => {
    load()
  })

  const edited = baseline ? changedKeys(draft, baseline) : []

  async function store() {
    // Fixed before the first await. If a field goes from A to B, is sent and is then changed to C,
    // `settle` compares with B, so C still counts as unsaved.
    const sent = pick(draft, edited)
    // Another window may have thrown a switch that nobody touched here.
    const current = { ...(await readSettings()), ...sent }
    // The switches are spread last, so that their "1" or "0" wins over the raw text in `sent`.
    const { settings } = await rendererApi.invoke('settings:save', { ...sent, ...switchTexts(current) })
    settle(settings, sent)
  }

  const actions = {
    load,
    /** The printer is saved in a place of its own, and other equipment hangs on it. */
    refresh: () => {
      lookAtPrinters()
      readSettings().then(settle, () => {})
    },
    /** `saveParts` stores what isn't a setting, or says why it can't be. */
    save: (saveParts: () => Promise<void>) =>
      run('save', async () => {
        // The parts come first: if they throw, the settings are not stored and the edits stay in
        // the draft.
        await saveParts()
        await store()
        notify('Equipamentos salvos neste computador')
      }),
    listPorts: () =>
      run('ports', async () => {
        const found = await lookAtScale()
        notify(`${found.length} porta(s) serial(is) encontrada(s)`)
      }),
    testScale: () =>
      run('scale', async () => {
        // Only settings of the connection go out with a test. With `scale_serial_port` and
        // `drawer_host` edited, the port is sent and the host stays unsaved.
        const sent = pick(draft, edited.filter(isOfConnection))
        const { scale_enabled, scale_auto_add } = switchTexts(draft)
        try {
          const status = await rendererApi.invoke('scale:test-config', { ...sent, scale_enabled, scale_auto_add })
          hear(status)
          if (status.connected) notify('Balança conectada. Coloque um peso para confirmar a leitura.')
          else notify('Não foi possível conectar à balança.', 'error')
        } catch (error) {
          // Port and model stay as last shown. The error is thrown on, so that `run` learns of the
          // failure too.
          setScale(now => ({ ...now, connected: false, lastError: errorMessage(error) }))
          throw error
        } finally {
          // It was stored before it was tried.
          await readSettings().then(
            fresh => settle(fresh, sent),
            () => {},
          )
        }
      }),
    detect: (preferredPath = '') =>
      run('prix', async () => {
        try {
          const { settings, message, ...status } = await rendererApi.invoke('scale:detect', {
            preferredPath,
            profile: draft.scale_serial_profile || 'auto',
            autoAdd: isSwitchedOn('scale_auto_add', draft.scale_auto_add),
          })
          // The search has stored the connection by itself, so earlier edits of it count as sent
          // and give way to what was found. Other edits stay.
          settle(settings, pick(draft, edited.filter(isOfConnection)))
          hear(status)
          notify(message || 'Balança reconhecida. Confira o peso no visor.')
        } catch (error) {
          setScale(now => ({ ...now, detecting: false, detectionError: errorMessage(error) }))
          throw error
        }
      }),
    async cancelDetection() {
      try {
        await rendererApi.invoke('scale:cancel-detect')
      } catch (error) {
        notify(errorMessage(error), 'error')
      }
    },
    testDrawer: () =>
      run('drawer', async () => {
        // Stores all edits of the form, not only the drawer's; if that fails, no command is sent.
        // The command takes its values from the draft, where an empty port becomes 0 through
        // Number and then 9100.
        await store()
        await rendererApi.invoke('hardware:drawer', {
          enabled: true,
          method: draft.drawer_method || 'windows_share',
          host: draft.drawer_host ?? '',
          port: Number(draft.drawer_port) || 9100,
          share: draft.drawer_share ?? '',
          printerName: draft.printer_name ?? '',
          pulsePin: Number(draft.drawer_pulse_pin) || 0,
        })
        notify('Configuração salva e comando de abertura enviado à gaveta')
      }),
  }

  const form: SettingsForm = useMemo(
    () => ({
      // Empty text falls back as well as a missing value; `raw` keeps the two apart.
      text: (key, otherwise = '') => draft[key] || otherwise,
      raw: key => draft[key],
      isChanged: key => (draft[key] ?? '') !== (baseline?.[key] ?? ''),
      // A change of port also empties the serial number, vendor id and product id in the draft,
      // since they describe the device behind the old port.
      set: changes => setFields(now => ({ ...now, draft: { ...now.draft, ...withConsequences(changes) } })),
      adopt: stored => settle(stored),
      say: notify,
    }),
    [draft, baseline, settle],
  )

  return {
    form,
    loaded: baseline !== null,
    failure: failure.message,
    busy,
    changes: edited.length,
    ports,
    scale,
    printer,
    ...actions,
  }
}
