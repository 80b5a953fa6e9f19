import { useCallback, useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { useRequest } from '../../../../ui/shell/request'
import { useRun } from '../../../../ui/shell/use-run'
import type { TransferDetail } from '../../main/transfers/detail'
import type { ReceivePlan } from '../../main/transfers/receive'

export type BranchesPart = 'stores' | 'catalog' | 'stock' | 'transfers' | 'finance'

/** Goods that are on their way, with what receiving them would do, and what somebody has chosen for it. */
export type OpenTransfer = {
  detail: TransferDetail
  plan?: ReceivePlan
  /** By product of the sending company; 0 for a new record. */
  matches: Record<number, number>
  /** Why there is no plan here. */
  refusal?: string
}

/** All that the parts of the screen share. */
export function useBranches() {
  const overview = useRequest('branches:overview')
  const { run, busy, failure } = useRun()
  const [part, show] = useState<BranchesPart>('stores')
  const [source, setSource] = useState('')
  const [transfer, setTransfer] = useState<OpenTransfer>()
  const own = overview.data?.tenantId ?? ''
  const latest = useRef('')

  const read = useCallback(async (id: string, matches: Record<number, number> = {}): Promise<OpenTransfer> => {
    const detail = await rendererApi.invoke('branches:detail', { id })
    return { detail, matches }
  }, [])

  /** With its plan, where the goods arrive here. */
  const open = useCallback(
    async (id: string) => {
      latest.current = id
      const opened = await read(id)
      if (latest.current !== id) return
      const { detail } = opened
      const arrives = detail.status === 'transit' && detail.destination === own
      const plan = arrives && (await rendererApi.invoke('branches:receivePlan', { id }).catch(errorMessage))
      if (latest.current !== id) return
      setTransfer(typeof plan === 'string' ? { ...opened, refusal: plan } : plan ? { ...opened, plan } : opened)
    },
    [own, read],
  )

  // Another company's goods are nobody's business here any more.
  useEffect(() => {
    if (!own) setTransfer(undefined)
  }, [own])

  return {
    overview,
    found: overview.data,
    own,
    part,
    show,
    /** The company whose goods are looked at. */
    source: source || own,
    setSource,
    run,
    busy,
    failure,
    transfer,
    openTransfer: (id: string) => run('open', () => open(id)),
    closeTransfer() {
      latest.current = ''
      setTransfer(undefined)
    },
    /** One step of the open transfer; afterwards all of it is read anew. */
    step: (name: string, work: () => Promise<unknown>) =>
      run(name, async () => {
        await work()
        overview.reload()
        if (latest.current) await open(latest.current)
        return true
      }),
    /** For which record here the goods of one product are meant. */
    match: (productId: number, target: number) =>
      run('match', async () => {
        if (!transfer) return undefined
        const matches = { ...transfer.matches, [productId]: target }
        const plan = await rendererApi.invoke('branches:receivePlan', { id: transfer.detail.id, matches })
        setTransfer({ detail: transfer.detail, matches, plan })
        return true
      }),
  }
}

export type Branches = ReturnType<typeof useBranches>
