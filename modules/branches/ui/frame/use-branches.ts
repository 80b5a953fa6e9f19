import { useCallback, useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../ui/shell/use-run'
import { formatTime } from '../../../../ui/shell/words/dates'
import type { BranchOverview } from '../../main/links/overview'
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
  const { run, busy, failure } = useRun()
  const [found, setFound] = useState<BranchOverview>()
  const [part, show] = useState<BranchesPart>('stores')
  const [source, setSource] = useState('')
  const [transfer, setTransfer] = useState<OpenTransfer>()
  /** The transfer that was asked for last, as long as it is not there. */
  const [opening, setOpening] = useState('')
  const latest = useRef('')
  const own = found?.tenantId ?? ''
  const linked = found?.links.filter(({ status }) => status === 'active') ?? []

  const read = useCallback(async () => setFound(await rendererApi.invoke('branches:overview', {})), [])
  const load = useCallback(
    () => run('load', read, 'Não foi possível concluir. Tente atualizar a consulta.'),
    [run, read],
  )
  useEffect(() => {
    load()
  }, [load])

  /** With its plan, where the goods arrive here. Of several the last one counts. */
  async function open(id: string) {
    latest.current = id
    setOpening(id)
    try {
      const detail = await rendererApi.invoke('branches:detail', { id })
      const arrives = detail.status === 'transit' && detail.destination === own
      const plan = arrives ? await rendererApi.invoke('branches:receivePlan', { id }).catch(errorMessage) : undefined
      if (latest.current !== id) return
      setTransfer({ detail, matches: {}, ...(typeof plan === 'string' ? { refusal: plan } : { plan }) })
    } catch (failure) {
      // Another one was chosen meanwhile: nobody waits for this one.
      if (latest.current !== id) return
      latest.current = transfer?.detail.id ?? ''
      throw failure
    } finally {
      setOpening(known => (known === id ? '' : known))
    }
  }

  return {
    found,
    own,
    linked,
    part,
    show,
    /** The company whose goods are looked at. A link may have ended since it was chosen. */
    source: linked.some(({ otherId }) => otherId === source) ? source : own,
    setSource,
    run,
    busy,
    failure,
    load,
    /** The same in the middle of something that is being done. */
    read,
    refresh: () =>
      run('refresh', async () => {
        await read()
        if (transfer) await open(transfer.detail.id)
        notify(`Consulta atualizada às ${formatTime(Date.now())}`)
      }),
    transfer,
    opening,
    openTransfer: (id: string) => open(id).catch(failure => notify(errorMessage(failure), 'error')),
    closeTransfer() {
      latest.current = ''
      setOpening('')
      setTransfer(undefined)
    },
    /** One step of the open transfer; afterwards all of it is read anew. */
    step: (name: string, work: () => Promise<unknown>) =>
      run(name, async () => {
        await work()
        await read()
        if (latest.current) await open(latest.current)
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

/** Whoever reads the companies anew means the list of a part, too. */
export function useNews({ found }: Branches, loadList: () => unknown): void {
  const known = useRef(found)
  useEffect(() => {
    if (known.current === found) return
    known.current = found
    loadList()
  }, [found, loadList])
}
