import { useRef, useState } from 'react'
import type { DeviceRoleState } from '../../../../common/people/device-role'
import type { AccountStatus } from '../../../../main/login/account/record'
import type { PinLoginSync } from '../../../../main/sync/cycle/login-state'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { notify, tellsTask } from '../../kit/notices/notify'
import { firePageEvent, usePageEvent } from '../../page-events'
import { useOnce } from '../use-once'
import { usePolling } from '../use-polling'
import { usePush } from './use-push'

/** Which part this computer plays; the administration may change it while the shop works. */
export function useDeviceRole(first: DeviceRoleState) {
  const [role, setRole] = useState(first)
  const keep = (next: DeviceRoleState) =>
    setRole(before => (JSON.stringify(before) === JSON.stringify(next) ? before : next))
  async function read() {
    try {
      keep((await rendererApi.invoke('sync:local-status')).deviceRole)
    } catch {
      // The next round asks again.
    }
  }
  usePolling(read, 60_000)
  usePageEvent('quorvo:sync-complete', read)
  return [role, keep] as const
}

/** Sends and receives everything, because somebody asked for it. */
export function useFullSync(keepAccount: (account: AccountStatus) => void, keepRole: (role: DeviceRoleState) => void) {
  const [busy, setBusy] = useState(false)

  async function run() {
    if (busy) return
    setBusy(true)
    try {
      const response = await rendererApi.invoke('sync:now', { forceFull: true })
      if (response.status) keepAccount(response.status)
      keepRole(response.result.role)
      const count = response.result.catalog?.applied ?? 0
      const data = count
        ? `Dados sincronizados: ${count} produto(s) e estoque reconciliados.`
        : 'Sincronização de dados concluída.'
      notify(`${data} As fotos pendentes continuam em segundo plano.`)
      firePageEvent('quorvo:sync-complete', { forced: true, response })
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível sincronizar.'), 'error')
    } finally {
      setBusy(false)
    }
  }
  return { busy, run }
}

const retryAfterMs = [8_000, 30_000, 120_000]

/** Tells how the company's data came along with the PIN, and tries again for a while when they did not. */
export function useLoginSync(first: PinLoginSync | undefined, keepAccount: (account: AccountStatus) => void): void {
  const told = useRef('')
  const confirmed = useRef(false)
  const retrying = useRef(false)
  const timers = useRef<ReturnType<typeof setTimeout>[]>([])

  function stop() {
    for (const timer of timers.current) clearTimeout(timer)
    timers.current = []
  }

  async function retry() {
    if (confirmed.current || retrying.current || timers.current.length === 0) return
    retrying.current = true
    try {
      const answer = await rendererApi.invoke('sync:now')
      if (answer.status?.cloudReachable === false) return
      confirmed.current = true
      stop()
      if (answer.status) keepAccount(answer.status)
      notify('Internet confirmada. Dados sincronizados automaticamente.')
      firePageEvent('quorvo:sync-complete', answer)
    } catch {
      // The next try, or the person, does it.
    } finally {
      retrying.current = false
    }
  }

  function hear(sync: PinLoginSync | undefined) {
    const { status, startedAt = '', finishedAt = '', error = '' } = sync ?? {}
    const key = [status, finishedAt || startedAt, error].join('|')
    if (!status || status === 'syncing' || key === told.current) return
    told.current = key
    if (status === 'completed') {
      confirmed.current = true
      stop()
      if (!tellsTask()) notify('Sincronização automática concluída ao entrar com o PIN.')
      firePageEvent('quorvo:sync-complete', sync)
    } else if (status === 'background') {
      if (!tellsTask()) notify('PIN validado. A sincronização automática continua em segundo plano.')
    } else if (status === 'offline' || status === 'error') {
      notify(
        status === 'offline'
          ? 'PDV aberto normalmente. A internet ainda não respondeu; a sincronização continuará em segundo plano.'
          : 'PDV aberto normalmente. A sincronização ficou pendente e será repetida em segundo plano.',
        'warning',
      )
      if (!confirmed.current && timers.current.length === 0)
        timers.current = retryAfterMs.map(delay => setTimeout(retry, delay))
    }
  }

  usePageEvent('online', retry)
  usePush('sync:login-state', hear)
  useOnce(() => {
    const timer = setTimeout(() => hear(first), 250)
    return () => {
      clearTimeout(timer)
      stop()
    }
  })
}
