import { useEffect, useState } from 'react'
import type { AccountStatus } from '../../../../main/login/account/record'
import { rendererApi } from '../../client'
import type { NoticeType } from '../../kit/notices/Notice'
import { notify, tellsFailure, tellsTask, useToast } from '../../kit/notices/notify'
import { readStored, store } from '../../stored'
import { usePush } from '../live/use-push'
import { usePolling } from '../use-polling'
import {
  type Alert,
  addFailure,
  addPushed,
  alertOf,
  alertToShow,
  inPassing,
  mayPass,
  mergeAlerts,
  mergeImportant,
  type Notice,
  passingType,
  pushedNotice,
} from './notice-list'

const readKey = 'quorvo:notice-read-ids:v1'
const mostReadIds = 500

function readIds(): Set<string> {
  const ids = readStored(readKey)
  return new Set(Array.isArray(ids) ? ids.map(String).slice(-mostReadIds) : [])
}

const rememberRead = (ids: readonly string[]): void =>
  store(readKey, [...new Set([...readIds(), ...ids])].slice(-mostReadIds))

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Keeps the failures that are told in passing. Apart from the list, so that a toast redraws nothing else. */
export function FailureWatch({ onFailure }: { onFailure(message: string): void }) {
  const toast = useToast()
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each message, whoever keeps it.
  useEffect(() => {
    if (toast?.type === 'error') onFailure(toast.message)
  }, [toast])
  return null
}

/** Everything that wants to be read, from wherever it comes, in one list. */
export function useNotices(account: AccountStatus, operatorId: number, atTill: boolean) {
  const [list, setList] = useState<readonly Notice[]>([])
  const [alerts, setAlerts] = useState<readonly Alert[]>(() =>
    Array.isArray(account.platformAlerts) ? account.platformAlerts.map(alertOf) : [],
  )
  const [putAway, setPutAway] = useState<ReadonlySet<string>>(new Set())
  const alert = alertToShow(alerts, putAway)
  const update = (next: (list: readonly Notice[]) => readonly Notice[]) =>
    setList(before => {
      const after = next(before)
      return same(before, after) ? before : after
    })

  usePush('notification:center', payload => {
    const notice = pushedNotice(payload, new Date())
    update(before => addPushed(before, notice, Date.now()))
    // Nobody did anything just now that would explain it: it takes longer to read.
    if (!tellsFailure() && !tellsTask() && mayPass(notice, atTill)) notify(inPassing(notice), passingType(notice), 4500)
  })

  usePolling(async () => {
    try {
      const rows = (await rendererApi.invoke('system:alerts')).rows ?? []
      const next = rows.map(alertOf)
      setAlerts(before => (same(before, next) ? before : next))
      update(before => mergeAlerts(before, rows, readIds(), new Date()))
    } catch {
      // The next round asks again.
    }
  }, 30_000)
  usePolling(
    async () => {
      try {
        const { rows } = await rendererApi.invoke('notifications:important')
        update(before => mergeImportant(before, rows, new Date()))
      } catch {
        // The next round asks again.
      }
    },
    60_000,
    operatorId,
  )

  return {
    list,
    unread: list.filter(({ read }) => !read).length,
    /** The administration's first word to all shops, until it is put away. */
    alert,
    dismissAlert: () => alert && setPutAway(before => new Set([...before, alert.id])),
    readAll() {
      rememberRead(list.map(({ id }) => id))
      setList(before => before.map(notice => ({ ...notice, read: true })))
    },
    clear: () => setList([]),
    addFailure: (message: string) => setList(before => addFailure(before, message, new Date())),
  }
}

export const alertType = ({ severity }: Alert): NoticeType =>
  severity === 'danger' || severity === 'error' ? 'error' : severity === 'warning' ? 'warning' : 'info'
