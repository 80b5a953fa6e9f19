import { useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { usePush } from '../../shell/layout/live/use-push'
import { useRun } from '../../shell/use-run'

export type SheetPreview = Extract<ResultOf<'finance:spreadsheet:choose'>, { canceled: false }>
export type SheetRow = SheetPreview['previewRows'][number]
type Result = ResultOf<'finance:spreadsheet:commit'>

type ImportOptions = {
  forceType: 'auto' | 'receivable' | 'payable'
  partyType: 'auto' | 'customer' | 'supplier'
  conflictMode: 'skip' | 'update_missing'
}

/** A sheet that was read and waits for a word: which of its rows go in, and as what. */
export function useSheetImport(preview: SheetPreview, onDone: (result: Result) => void) {
  const { busy, run, failure } = useRun()
  const [options, set] = useState<ImportOptions>({
    forceType: preview.forceType,
    partyType: 'auto',
    conflictMode: 'skip',
  })
  const [leftOut, leaveOut] = useState<ReadonlySet<number>>(new Set())
  const [processed, progress] = useState(0)
  const { forceType } = options
  // An account that is known as a bill is a new one among the debts.
  const rows =
    forceType === 'auto'
      ? preview.previewRows
      : preview.previewRows.map(row => ({ ...row, type: forceType, duplicate: row.knownAs.includes(forceType) }))
  const duplicates = forceType === 'auto' ? preview.summary.duplicates : preview.duplicatesAs[forceType]
  usePush('finance:spreadsheet:progress', push => push.token === preview.token && progress(push.processed))

  return {
    preview,
    /** The first of them, as they will go in. */
    rows,
    /** Of all of them. */
    duplicates,
    options,
    change: (change: Partial<ImportOptions>) => set({ ...options, ...change }),
    leftOut,
    leaveOut,
    processed,
    busy: !!busy,
    error: failure.message,
    store: () =>
      run('store', async () =>
        onDone(
          await rendererApi.invoke('finance:spreadsheet:commit', {
            token: preview.token,
            ...options,
            excludedSourceRows: [...leftOut],
          }),
        ),
      ),
  }
}
export type SheetImport = ReturnType<typeof useSheetImport>

export const importedText = ({ imported, duplicates, updated }: Result): string =>
  [
    `${imported} conta(s) importada(s)`,
    `${duplicates} repetida(s) ignorada(s)`,
    ...(updated ? [`${updated} completada(s)`] : []),
  ].join(' • ')
