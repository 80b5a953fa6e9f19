import { useState } from 'react'
import type { ProductImportInspection } from '../../../main/catalog/import/inspect'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { ProductImportWizard } from './ProductImportWizard'

/** The catalog as a spreadsheet, out and in. */
export function useImport(onImported: () => Promise<unknown>) {
  const { busy, run } = useRun()
  const [inspection, setInspection] = useState<ProductImportInspection>()

  return {
    busy: !!busy,
    open: () =>
      run('import', async () => {
        const found = await rendererApi.invoke('products:import-open')
        if (!('canceled' in found)) setInspection(found)
      }),
    exportAll: () =>
      run('export', async () => {
        const file = await rendererApi.invoke('products:export')
        if ('canceled' in file) return
        const { count, categories, variants } = file
        notify(`Planilha exportada: ${count} produto(s), ${categories} categoria(s) e ${variants} variação(ões).`)
      }),
    wizard: inspection && (
      <ProductImportWizard
        inspection={inspection}
        onClose={() => {
          setInspection(undefined)
          rendererApi.invoke('products:import-close').catch(() => {})
        }}
        onImported={onImported}
      />
    ),
  }
}
