import { useEffect } from 'react'
import { create } from 'zustand'
import type {
  ProductImportProgress,
  ProductImportRequest,
  ProductImportResult,
} from '../../../main/catalog/import/commit/commit'
import { rendererApi } from '../../shell/client'
import { notify, tellsFailure, tellsTask } from '../../shell/kit/notices/notify'

/* An import goes on when its dialog is closed: the till may be needed. Whoever opens it again sees how far it is. */

type RunningImport = {
  jobId: string
  fileName: string
  progress: ProductImportProgress
  isCancelling: boolean
  /** Once it has ended, until somebody has seen it. */
  result?: ProductImportResult
}

export const useRunningImport = create<{ running: RunningImport | null }>(() => ({ running: null }))

const change = (values: Partial<RunningImport>) =>
  useRunningImport.setState(({ running }) => ({ running: running && { ...running, ...values } }))

/** Many rows enter in the time that it takes to draw how many there are. */
const drawnEveryMs = 100

function hearProgress(jobId: string): () => void {
  let latest: ProductImportProgress
  let timer: ReturnType<typeof setTimeout> | undefined
  const draw = () => {
    timer = undefined
    change({ progress: latest })
  }
  const deaf = rendererApi.on('products:import-progress', push => {
    if (push.jobId !== jobId) return
    latest = push
    timer ??= setTimeout(draw, drawnEveryMs)
  })
  return () => {
    clearTimeout(timer)
    deaf()
  }
}

/** The dialogs that show it; with none, its end is told in passing. */
let watching = 0

/** For a dialog that shows the import. A result that was seen there is done with. */
export function useWatchedImport() {
  useEffect(() => {
    watching++
    return () => {
      watching--
      if (useRunningImport.getState().running?.result) useRunningImport.setState({ running: null })
    }
  }, [])
  return useRunningImport().running
}

function inPassing({ cancelled, created, updated, skipped }: ProductImportResult): string {
  const left = skipped ? ` e ${skipped} linha(s) ignorada(s)` : ''
  return `Importação ${cancelled ? 'cancelada' : 'concluída'}: ${created + updated} produto(s) gravado(s)${left}. Veja em Produtos.`
}

/** Answers whether somebody still looked on when it ended. */
export async function runImport(fileName: string, total: number, request: ProductImportRequest): Promise<boolean> {
  const jobId = `product-import-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`
  const progress = { phase: 'reading', processed: 0, total, percent: 0 } as const
  useRunningImport.setState({ running: { jobId, fileName, progress, isCancelling: false } })
  const deaf = hearProgress(jobId)
  try {
    const result = await rendererApi.invoke('products:import-commit', { ...request, jobId })
    change({ result })
    if (!watching && !tellsFailure() && !tellsTask())
      notify(inPassing(result), result.skipped ? 'warning' : 'success', 8000)
    return watching > 0
  } catch (failure) {
    useRunningImport.setState({ running: null })
    throw failure
  } finally {
    deaf()
  }
}

export function cancelImport(): void {
  const { running } = useRunningImport.getState()
  if (!running || running.result) return
  change({ isCancelling: true })
  // An import that has ended meanwhile shows its result.
  rendererApi.invoke('products:import-cancel', { jobId: running.jobId }).catch(() => change({ isCancelling: false }))
}
