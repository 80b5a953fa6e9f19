import { useEffect, useState } from 'react'
import { notify } from '../shell/kit/notices/notify'
import { useShell } from '../shell/layout/shell'
import { isUnpublished, type OnlineStore, openOnlineStore } from './store'

type Opened = { by: number; store: OnlineStore }

let left: Opened | undefined

/** The store as this person left it, with all that was typed and not published, or as it is now. */
export function useOwnStore(): OnlineStore {
  const { operator } = useShell('operator')
  const [opened] = useState(
    (): Opened => (left?.by === operator.id ? left : { by: operator.id, store: openOnlineStore() }),
  )
  useEffect(
    () => () => {
      const unpublished = isUnpublished(opened.store.state.getState())
      left = unpublished ? opened : undefined
      if (unpublished)
        notify(
          'As alterações da loja não foram publicadas. Elas ficam na tela da loja até você fechar o programa.',
          'warning',
        )
    },
    [opened],
  )
  return opened.store
}
