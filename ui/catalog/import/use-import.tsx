/*
 * Gives the catalog screen its import and export actions together with the dialog to draw. A
 * chosen file becomes an inspection, which mounts the wizard; once that is closed over a running
 * import, the store alone knows of the run, and opening again shows RunningImport.
 */
import { useState } from 'react'
import type { ProductImportInspection } from '../../../main/catalog/import/inspect'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { ProductImportWizard } from './ProductImportWizard'
import { RunningImport } from './RunningImport'
import { useRunningImport } from './running'

/** The catalog as a spreadsheet, out and in. */
export function useImport(onImported: () => Promise<unknown>) {
  const { busy, run } = useRun()
  const [inspection, setInspection] = useState<ProductImportInspection>()
  const isRunning = useRunningImport(({ running }) => !!running)
  const [isReopened, reopen] = useState(false)
  const choose = () =>
    run('import', async () => {
      const found = await rendererApi.invoke('products:import-open')
      if (!('canceled' in found)) setInspection(found)
    })

  return {
    busy: !!busy,
    /** One runs, or has ended while nobody looked. */
    isRunning,
    // While the store holds a run no second file can be chosen, since the store has room for one.
    open: () => (isRunning ? reopen(true) : choose()),
    exportAll: () =>
      run('export', async () => {
        const file = await rendererApi.invoke('products:export')
        if ('canceled' in file) return
        const { count, categories, variants } = file
        notify(`Planilha exportada: ${count} produto(s), ${categories} categoria(s) e ${variants} variação(ões).`)
      }),
    wizard: inspection ? (
      <ProductImportWizard
        inspection={inspection}
        onClose={() => {
          setInspection(undefined)
          // A reopened run that failed leaves this flag set with nothing to show. Without the
          // reset, closing the wizard over the next run would bring up RunningImport at once.
          reopen(false)
          rendererApi.invoke('products:import-close').catch(() => {})
        }}
        onImported={onImported}
      />
    ) : (
      isReopened && isRunning && <RunningImport onClose={() => reopen(false)} />
    ),
  }
}
