import { useCallback, useEffect, useRef, useState } from 'react'
import type { TablePartialSummary } from '../../../main/tables/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'

/** The bill of the chosen table. An answer for the table that was chosen before is dropped. */
export function useAccount(id: number | undefined, revision: unknown) {
  const [account, setAccount] = useState<TablePartialSummary>()
  const [error, setError] = useState('')
  const latest = useRef(0)
  const load = useCallback(async () => {
    const mine = ++latest.current
    if (!id) return setAccount(undefined)
    try {
      const answer = await rendererApi.invoke('delivery:table:detail', { id })
      if (mine !== latest.current) return
      setAccount(answer)
      setError('')
    } catch (failure) {
      if (mine === latest.current) setError(errorMessage(failure, 'Não foi possível abrir a conta.'))
    }
  }, [id])
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again when the table in the list is another one than before.
  useEffect(() => {
    load()
  }, [load, revision])
  useEffect(
    () => () => {
      latest.current++
    },
    [],
  )
  return { account: account?.table.id === id ? account : undefined, error, load }
}
