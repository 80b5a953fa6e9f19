/*
 * Holds the state of the card terminal for the settings page and runs its actions against the main
 * process. The saved configuration lives in status and unsaved edits in draft; config is the two
 * merged, and changed is what still differs. Actions go through run under a name that the buttons
 * compare with busy. Most end by putting the answer into status or by calling refresh, so the page
 * follows what the main process reports.
 */
import { useState } from 'react'
import type { TefConfig } from '../../../main/payments/tef/config'
import type { TefDetection } from '../../../main/payments/tef/detect'
import type { TefStatus } from '../../../main/payments/tef/setup'
import type { TefTransaction } from '../../../main/payments/tef/transactions'
import { changesOf } from '../../shell/changes'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { useOnce } from '../../shell/layout/use-once'
import { useRun } from '../../shell/use-run'
import { withOlderPending } from './transaction-words'

type Draft = Partial<TefConfig>
export type Settling = 'tef:confirm' | 'tef:undo'

/** The terminal at this computer: its configuration with what is being changed, its devices and its last transactions. */
export function useCardTerminal() {
  const [status, setStatus] = useState<TefStatus>()
  const [detection, setDetection] = useState<TefDetection>()
  const [transactions, setTransactions] = useState<TefTransaction[]>([])
  const [draft, setDraft] = useState<Draft>({})
  const [receipt, showReceipt] = useState<TefTransaction>()
  const { busy, run, failure } = useRun()

  // The status must succeed, and a failure there ends the refresh as an error. The lists and the
  // detection may fail without losing what was already loaded.
  async function refresh() {
    const loaded = await rendererApi.invoke('tef:status')
    setStatus(loaded)
    // What cannot be read again stays as it was seen.
    const lists = await Promise.all([
      rendererApi.invoke('tef:list', { limit: 30 }),
      rendererApi.invoke('tef:pending'),
    ]).catch(() => null)
    // The pending list is turned round because withOlderPending expects the newest first: last 9,
    // 8, 7 with pending 2, 8 gives 9, 8, 7, 2.
    if (lists) setTransactions(withOlderPending(lists[0], lists[1].reverse()))
    // Whether the finding is kept depends on the saved switch, not on the draft.
    const detected = await rendererApi.invoke('tef:detect', { persist: loaded.config.enabled }).catch(() => null)
    if (!detected) return
    setStatus(detected)
    setDetection(detected.detection)
  }
  const load = () => run('load', refresh)
  useOnce(() => {
    load()
  })

  // The draft comes last so that it wins: a saved timeout of 60 and a draft of 90 give 90.
  const config = status && { ...status.config, ...draft }
  const change = (part: Draft) => setDraft(before => ({ ...before, ...part }))

  // Takes the form as it was when the button was pressed, so edits made while the call runs can be
  // told apart from what was sent.
  async function store(form: TefConfig) {
    setStatus(await rendererApi.invoke('tef:config-save', form))
    // What somebody typed meanwhile is not saved yet.
    setDraft(now => changesOf<TefConfig>(now, form))
  }

  return {
    status,
    config,
    changed: status ? changesOf<TefConfig>(draft, status.config) : {},
    detection,
    transactions,
    busy,
    error: failure.message,
    load,
    change,

    save: () =>
      config &&
      run('save', async () => {
        await store(config)
        notify('TEF e Pin Pad salvos neste caixa.')
      }),

    // Saves first, because the test call carries no configuration. If saving fails, the test does
    // not run.
    test: () =>
      config &&
      run('test', async () => {
        await store(config)
        const { message } = await rendererApi.invoke('tef:test')
        notify(message || 'Bridge TEF conectado e pronto.')
        await refresh()
      }),

    choose: () =>
      run('choose', async () => {
        const chosen = await rendererApi.invoke('tef:bridge-choose')
        if (!chosen.canceled) change({ bridgePath: chosen.path })
      }),

    detect: () =>
      run('detect', async () => {
        const found = await rendererApi.invoke('tef:detect', { persist: true })
        setStatus(found)
        setDetection(found.detection)
        // Typed values for bridgePath and provider would otherwise go on covering the ones that
        // detection has just reported.
        const { compatibleBridgeFound, guidance } = found.detection
        // The bridge that was found is in use now; everything else that was typed stays.
        if (compatibleBridgeFound) setDraft(({ bridgePath, provider, ...rest }) => rest)
        notify(guidance || 'Verificação do Pin Pad concluída.', compatibleBridgeFound ? 'success' : 'warning')
      }),

    receipt,
    hideReceipt: () => showReceipt(undefined),
    /** Of one transaction, or of the last one. */
    readReceipt: (transaction?: TefTransaction) =>
      run(`receipt-${transaction?.id ?? 'last'}`, async () => {
        const {
          transaction: stored,
          receiptCustomer,
          receiptMerchant,
        } = await rendererApi.invoke('tef:reprint', {
          transactionId: transaction?.id ?? null,
          providerReference: transaction?.providerReference ?? '',
        })
        // Texts from the reprint win, and an empty one falls back to what the stored transaction
        // holds.
        showReceipt({
          ...stored,
          receiptCustomer: receiptCustomer || stored.receiptCustomer,
          receiptMerchant: receiptMerchant || stored.receiptMerchant,
        })
      }),

    // The transaction's id is part of the name, so just the pressed button shows progress.
    settle: (channel: Settling, done: string, transaction: TefTransaction) =>
      run(`${channel}-${transaction.id}`, async () => {
        const { message } = await rendererApi.invoke(channel, {
          transactionId: transaction.id,
          providerReference: transaction.providerReference,
          saleId: transaction.saleId,
        })
        notify(message || done)
        await refresh()
      }),
  }
}
export type CardTerminal = ReturnType<typeof useCardTerminal>
