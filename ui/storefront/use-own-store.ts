import { useEffect, useState } from 'react'
import { notify } from '../shell/kit/notices/notify'
import { useShell } from '../shell/layout/shell'
import { isLeftOpen, type OnlineStore, openOnlineStore } from './store'

/** What each person left without publishing it. */
const left = new Map<number, OnlineStore>()

/** The store as this person left it, with all that was typed and not published, or as it is now. */
export function useOwnStore(): OnlineStore {
  const { operator } = useShell('operator')
  const [{ by, store }] = useState(() => ({ by: operator.id, store: left.get(operator.id) ?? openOnlineStore() }))
  useEffect(
    () => () => {
      left.delete(by)
      if (!isLeftOpen(store.state.getState())) return
      left.set(by, store)
      notify(
        'As alterações da loja não foram publicadas. Elas ficam na tela da loja até você fechar o programa.',
        'warning',
      )
    },
    [by, store],
  )
  return store
}
