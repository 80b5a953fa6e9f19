import { useCallback, useEffect, useRef, useState } from 'react'
import { fiscalRejectionMessage } from '../../../../common/fiscal/rejections'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { usePush } from '../../../shell/layout/live/use-push'
import { useOnce } from '../../../shell/layout/use-once'
import { createRefreshScheduler } from '../../../shell/refresh-scheduler'
import { formatTime } from '../../../shell/words/dates'
import { useCentre } from '../../centre/centre'
import { inPlace, type QueueEntry } from './entry'

type Run = ResultOf<'fiscal:retry-pending'>
type Retried = ResultOf<'fiscal:retry-one'>
type News = [message: string, type?: NoticeType]

const pause = (until: string): News => [
  `A SEFAZ pediu uma pausa. Nada foi enviado; tente depois das ${formatTime(until)}.`,
  'warning',
]

/** What came of one sale's attempt. Only an authorized note is good news. */
export function newsOfRetry(answer: Retried): News {
  if (answer.issued) return ['Nota autorizada.']
  if ('nextAttemptAt' in answer) return pause(answer.nextAttemptAt)
  return [answer.message || 'Tentativa fiscal concluída.', 'warning']
}

/** What came of a run through the queue. */
export function newsOfRun({ issued, failed, message, nextAttemptAt, ok }: Run): News {
  if (issued) return [`${issued} nota(s) autorizada(s).`]
  if (nextAttemptAt) return pause(nextAttemptAt)
  if (!ok) return ['Entre na conta da empresa para emitir as notas que esperam.', 'warning']
  return [message || 'Fila fiscal verificada.', failed || message ? 'warning' : 'info']
}

/** The sales whose notes are missing, read again whenever one of them changes. */
export function useFiscalQueue() {
  const { load, run } = useCentre()
  const { queue, setQueue } = load
  const [retrying, setRetrying] = useState<ReadonlySet<number>>(new Set())
  const latest = useRef(0)
  const seen = useRef(false)

  const reload = useCallback(async () => {
    const mine = ++latest.current
    const entries = await rendererApi.invoke('fiscal:queue', { limit: 500 })
    if (mine !== latest.current) return
    // The first look is in the order of what is urgent.
    const first = !seen.current
    seen.current = true
    setQueue(shown => (first ? entries : inPlace(shown, entries)))
  }, [setQueue])

  const [changes] = useState(() => createRefreshScheduler(reload))
  usePush('fiscal:queue-updated', changes.request)
  useOnce(() => {
    changes.request()
    return changes.dispose
  })
  // The centre reads a shorter list of its own.
  useEffect(() => {
    if (!load.loading) changes.request()
  }, [load.loading, changes])

  return {
    entries: queue.filter(({ document_type }) => ['nfe', 'nfce'].includes(document_type.toLowerCase())),
    retrying,

    /** One sale's note, now. Several may be on their way: the main process sends them one after the other. */
    async retry({ sale_id: saleId }: QueueEntry) {
      if (retrying.has(saleId)) return
      setRetrying(now => new Set(now).add(saleId))
      try {
        notify(...newsOfRetry(await rendererApi.invoke('fiscal:retry-one', { saleId })))
        await reload()
      } catch (failure) {
        notify(fiscalRejectionMessage(errorMessage(failure)), 'error', 12_000)
      } finally {
        setRetrying(now => new Set([...now].filter(one => one !== saleId)))
      }
    },

    retryAll: () =>
      run('retryQueue', async () => {
        try {
          notify(...newsOfRun(await rendererApi.invoke('fiscal:retry-pending', { force: true, limit: 20 })))
          await reload()
        } catch (failure) {
          throw new Error(fiscalRejectionMessage(errorMessage(failure)))
        }
      }),

    /** Fails with the sentence that the PIN dialog shows. */
    async remove(ids: number[], pin: string) {
      const message = 'Remover emissões pendentes da fila fiscal'
      // Whoever opens this screen has the right: only a strict check looks at the PIN.
      await rendererApi.invoke('operator:authorize', { permission: 'fiscal', message, pin, strict: true })
      await rendererApi.invoke('fiscal:queue:delete', { ids })
      notify(`${ids.length} pendência(s) removida(s) da fila. As vendas permanecem salvas.`, 'warning')
      await reload().catch(failure => notify(errorMessage(failure), 'error'))
    },
  }
}
