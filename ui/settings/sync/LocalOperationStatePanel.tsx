/*
 * Shows this computer's own sync figures: version, sales and stock movements still to be sent, and
 * the last synchronisation. One read function serves the first display, the button and the
 * background push, and a ref lets only one read run at a time. Its argument decides whether the
 * button shows the read as work in progress.
 */
import { useRef, useState } from 'react'
import type { LocalSyncStatus } from '../../../main/sync/cycle/local-status'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { usePush } from '../../shell/layout/live/use-push'
import { useOnce } from '../../shell/layout/use-once'
import { formatDayAndTime } from '../../shell/words/dates'

/** Whether this computer's work has reached the company. */
export function LocalOperationStatePanel() {
  // Null until the first answer; the version and the two queues then show a dash instead of a zero
  // that could be taken for an empty queue.
  const [local, setLocal] = useState<LocalSyncStatus | null>(null)
  const [error, setError] = useState('')
  const [reading, setReading] = useState(false)
  const busy = useRef(false)

  // `asked` is false for reads started by a push, so the button does not flicker with each
  // background change.
  async function read(asked = true) {
    // A call during a running read is dropped, not queued.
    if (busy.current) return
    busy.current = true
    setReading(asked)
    try {
      setLocal(await rendererApi.invoke('sync:local-status'))
      setError('')
    } catch (failure) {
      // The figures of the last good read stay beside the message; the next good read clears it.
      setError(errorMessage(failure, 'Não foi possível ler o estado local.'))
    } finally {
      busy.current = false
      setReading(false)
    }
  }
  useOnce(() => void read())
  // Whoever looks on sees what waits grow less.
  usePush('sync:background-state', () => void read(false))

  return (
    <section>
      <Head above="NESTE COMPUTADOR" title="Estado da operação">
        <Button busy={reading && 'Lendo…'} onClick={() => read()}>
          Atualizar estado
        </Button>
      </Head>
      <Notice type="error">{error}</Notice>
      <div className="figures">
        <div>
          <small>Versão instalada</small>
          <b>{local?.appVersion ?? '—'}</b>
          <small>{local?.deviceRole.isHost ? 'Computador Host' : 'Computador de caixa'}</small>
        </div>
        <div>
          <small>Vendas a enviar</small>
          <b>{local?.pendingSales.toLocaleString('pt-BR') ?? '—'}</b>
          <small>Salvas no banco local</small>
        </div>
        <div>
          <small>Movimentos a enviar</small>
          <b>{local?.pendingStockMovements.toLocaleString('pt-BR') ?? '—'}</b>
          <small>Estoque aguardando confirmação</small>
        </div>
        <div>
          <small>Última sincronização</small>
          <b>{local?.lastSyncAt ? formatDayAndTime(local.lastSyncAt) : 'Sem registro'}</b>
          <small>{local?.background.running ? 'Sincronização em andamento' : 'Consulta ao estado local'}</small>
        </div>
      </div>
    </section>
  )
}
