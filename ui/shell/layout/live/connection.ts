/*
 * Turns scattered signs about the cloud into one badge. Polls, window events and pushes from the
 * main process each count as a success or a failure in one shared health record, and the badge is
 * drawn from that record and the account's own state. Failures from different sources therefore
 * add up together.
 */
import { useRef, useState } from 'react'
import type { AccountStatus } from '../../../../main/login/account/record'
import { rendererApi } from '../../client'
import { usePageEvent } from '../../page-events'
import { useOnce } from '../use-once'
import { usePolling } from '../use-polling'
import { usePush } from './use-push'

export type Health = { healthy: boolean | undefined; failures: number; lastSuccess: number }

/**
 * Three polls' worth of time: failures this soon after a success are counted but do not change the
 * verdict.
 */
const toleratedMs = 90_000

export const unknownHealth: Health = { healthy: undefined, failures: 0, lastSuccess: 0 }

/** One lost answer says nothing; three without a success in between do. */
export function nextHealth(health: Health, success: boolean, now: number): Health {
  // A single success wipes out all earlier failures.
  if (success) return { healthy: true, failures: 0, lastSuccess: now }
  const failures = health.failures + 1
  // A lastSuccess of 0 means there was none yet, so the grace period does not apply.
  if (health.lastSuccess && now - health.lastSuccess < toleratedMs) return { ...health, failures }
  // Failures 1, 2 and 3 minutes after a success give true, undefined and false: the first is
  // tolerated, the second leaves doubt, the third decides.
  return { ...health, failures, healthy: failures >= 3 ? false : undefined }
}

export type ConnectionBadge = {
  state: 'online' | 'offline' | 'warning' | 'maintenance'
  label: string
  /** The same, told at greater length. */
  detail: string
  title?: string
}

function connectionBadge(healthy: boolean | undefined, account: AccountStatus): ConnectionBadge {
  // The account vouches for the cloud only with a fresh answer, neither cached nor still being
  // checked.
  const confirmed = !account.offline && account.cloudReachable === true && !account.cached && !account.checkingCloud
  if (healthy === false) return { state: 'offline', label: 'Offline', detail: 'Trabalhando offline' }
  // Only an undecided health gets this far without being true, and a confirmed account is then
  // enough to count as online.
  if (!healthy && !confirmed)
    return {
      state: 'warning',
      label: 'Reconectando…',
      detail: 'Confirmando Cloud',
      title: 'O caixa segue normal enquanto a conexão real com o Cloud é confirmada.',
    }
  if (account.maintenance) return { state: 'maintenance', label: 'Suporte conectado', detail: 'Suporte conectado' }
  return { state: 'online', label: 'Online', detail: 'Cloud conectado' }
}

const good = new Set(['online-recovered', 'running', 'success', 'scheduled', 'queued'])

/** How the way to the cloud is, by what is asked and by what the main process notices meanwhile. */
export function useConnection(account: AccountStatus): ConnectionBadge {
  const [health, setHealth] = useState(unknownHealth)
  const asking = useRef(false)
  const tell = (success: boolean) => setHealth(before => nextHealth(before, success, Date.now()))

  async function check() {
    // A poll and a focus may come together; the second is dropped, not queued, so one slow answer
    // is not counted twice.
    if (asking.current) return
    asking.current = true
    try {
      tell((await rendererApi.invoke('cloud:health')).ok === true)
    } catch {
      tell(false)
    } finally {
      asking.current = false
    }
  }
  async function tellNetwork() {
    // Not awaited, so the main process hears of the network without waiting for the health answer.
    check()
    await rendererApi.invoke('sync:network-state', { online: navigator.onLine }).catch(() => {
      // The main process notices by itself, only later.
    })
  }

  usePolling(check, 30_000)
  useOnce(() => void tellNetwork())
  usePageEvent('focus', check)
  usePageEvent('online', tellNetwork)
  usePageEvent('offline', tellNetwork)
  usePush('sync:background-state', state => {
    // Online with a status outside the list says nothing either way.
    if (state?.online === true && good.has(state.status ?? '')) tell(true)
    if (state?.online === false && state.status === 'offline') tell(false)
  })

  // Whoever asks for the account hears of the cloud as well.
  usePush('account:state-updated', ({ cloudReachable }) => {
    if (cloudReachable !== undefined) tell(cloudReachable)
  })

  return connectionBadge(health.healthy, account)
}
