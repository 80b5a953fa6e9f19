import { useCallback, useEffect, useState } from 'react'
import type { TefConfig } from '../../../main/payments/tef/config'
import type { TefDetection } from '../../../main/payments/tef/detect'
import type { TefStatus } from '../../../main/payments/tef/setup'
import type { TefTransaction } from '../../../main/payments/tef/transactions'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { withOlderPending } from './transaction-words'

type Draft = Partial<TefConfig>
export type Settling = 'tef:confirm' | 'tef:undo' | 'tef:reprint'

/** What differs from what is stored: typed back, it is no change. */
const changesOf = (draft: Draft, config: TefConfig): Draft =>
  Object.fromEntries(Object.entries(draft).filter(([field, value]) => value !== config[field as keyof TefConfig]))

/** The terminal at this computer: its configuration with what is being changed, its devices and its last transactions. */
export function useCardTerminal() {
  const [status, setStatus] = useState<TefStatus>()
  const [detection, setDetection] = useState<TefDetection>()
  const [transactions, setTransactions] = useState<TefTransaction[]>([])
  const [draft, setDraft] = useState<Draft>({})
  const [busy, setBusy] = useState('load')
  const [error, setError] = useState('')

  /** One thing at a time; a failure is told. */
  const during = useCallback(async (mark: string, work: () => Promise<unknown>) => {
    setBusy(mark)
    try {
      await work()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
    setBusy('')
  }, [])

  const refresh = useCallback(async () => {
    setError('')
    try {
      const loaded = await rendererApi.invoke('tef:status')
      setStatus(loaded)
      // What cannot be read again stays as it was seen.
      const lists = await Promise.all([
        rendererApi.invoke('tef:list', { limit: 30 }),
        rendererApi.invoke('tef:pending'),
      ]).catch(() => null)
      if (lists) setTransactions(withOlderPending(lists[0], lists[1].reverse()))
      const detected = await rendererApi.invoke('tef:detect', { persist: loaded.config.enabled }).catch(() => null)
      if (!detected) return
      setStatus(detected)
      setDetection(detected.detection)
    } catch (failure) {
      setError(errorMessage(failure))
      throw failure
    }
  }, [])

  const load = useCallback(() => during('load', refresh), [during, refresh])
  useEffect(() => {
    load()
  }, [load])

  const config = status && { ...status.config, ...draft }
  const change = (part: Draft) => setDraft(before => ({ ...before, ...part }))

  async function store(form: TefConfig) {
    setStatus(await rendererApi.invoke('tef:config-save', form))
    // What somebody typed meanwhile is not saved yet.
    setDraft(now => changesOf(now, form))
  }

  return {
    status,
    config,
    changed: status ? changesOf(draft, status.config) : {},
    detection,
    transactions,
    busy,
    error,
    load,
    change,

    save: () =>
      config &&
      during('save', async () => {
        await store(config)
        notify('TEF e Pin Pad salvos neste caixa.')
      }),

    test: () =>
      config &&
      during('test', async () => {
        await store(config)
        const { message } = await rendererApi.invoke('tef:test')
        notify(message || 'Bridge TEF conectado e pronto.')
        await refresh()
      }),

    choose: () =>
      during('choose', async () => {
        const chosen = await rendererApi.invoke('tef:bridge-choose')
        if (!chosen.canceled) change({ bridgePath: chosen.path })
      }),

    detect: () =>
      during('detect', async () => {
        const found = await rendererApi.invoke('tef:detect', { persist: true })
        setStatus(found)
        setDetection(found.detection)
        const { compatibleBridgeFound, guidance } = found.detection
        // The bridge that was found is in use now; everything else that was typed stays.
        if (compatibleBridgeFound) setDraft(({ bridgePath, provider, ...rest }) => rest)
        notify(guidance || 'Verificação do Pin Pad concluída.', compatibleBridgeFound ? 'success' : 'warning')
      }),

    settle: (channel: Settling, done: string, transaction?: TefTransaction) =>
      during(`${channel}-${transaction?.id ?? 'last'}`, async () => {
        const { message } = await rendererApi.invoke(channel, {
          transactionId: transaction?.id ?? null,
          providerReference: transaction?.providerReference ?? '',
          saleId: transaction?.saleId ?? null,
        })
        notify(message || done)
        await refresh()
      }),
  }
}
export type CardTerminal = ReturnType<typeof useCardTerminal>
