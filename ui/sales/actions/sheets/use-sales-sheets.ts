/*
 * Builds the menu entries that export the sales to a spreadsheet and import them from one. Each
 * entry starts a job through the same runner, calls its channel, and reports the counts that come
 * back; a cancelled job ends silently. After an import the caller's refresh is awaited before the
 * result is told.
 */
import type { SalesPage } from '../../../../main/sales-history/list/types'
import { rendererApi } from '../../../shell/client'
import type { MenuItem } from '../../../shell/kit/choices/PopupMenu'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'

/** The filters that a sheet follows; the others would leave out sales that belong to the same days. */
type Shown = { search: string; status: string; paymentMethod: string }

/** The sales as a spreadsheet, out and in, one at a time: entries for a menu. Only owner and administrators import. */
export function useSalesSheets(
  shown: Shown,
  range: SalesPage['range'] | undefined,
  onImported: () => Promise<unknown>,
  mayImport: boolean,
): MenuItem[] {
  // Both jobs share this runner, so its busy name can disable both entries.
  const { busy, run } = useRun()

  const exportSales = () =>
    run('export', async () => {
      const { search, status, paymentMethod } = shown
      // Before a range is known, both dates are sent as empty strings.
      const { dateFrom = '', dateTo = '' } = range ?? {}
      const file = await rendererApi.invoke('sales:export', { search, status, paymentMethod, dateFrom, dateTo })
      if (file.canceled) return
      notify(`${file.count} venda(s), ${file.items} item(ns) e ${file.payments} pagamento(s) exportado(s).`)
    })

  const importSalesHistory = () =>
    run('import', async () => {
      const result = await rendererApi.invoke('sales:import')
      if (result.canceled) return
      await onImported()
      const { created, updated, unchanged, skipped, undated, madeHere } = result
      // Must precede the broader check below, which would also match. With 12 sales made here and
      // nothing created, updated or unchanged, the user learns why they were left alone, not that
      // the file was unrecognised.
      if (!created && !updated && !unchanged && madeHere)
        return notify(
          `As ${madeHere} venda(s) desta planilha são deste sistema e ficaram como estão: uma planilha não as altera. Para corrigir uma venda, abra seus detalhes.`,
          'warning',
          12_000,
        )
      if (!created && !updated && !unchanged)
        return notify(
          'Nenhuma venda foi reconhecida nesta planilha. Confira o arquivo; “Exportar vendas” mostra como ela deve ser.',
          'warning',
          8000,
        )
      const told = `Histórico importado: ${created} venda(s) nova(s), ${updated} atualizada(s), ${unchanged} sem alteração e ${skipped} ignorada(s). O estoque não foi movimentado.`
      // Undated sales turn the success into a longer warning.
      if (!undated) return notify(told, 'success', 8000)
      // They count in today's takings, which is seldom what was meant.
      const about = `${undated} venda(s) sem data entraram com a data de hoje: confira a coluna “Data” da planilha.`
      notify(`${told} ${about}`, 'warning', 12_000)
    })

  // Only the running job's entry changes its label; both are disabled meanwhile.
  const entry = (name: string, label: string, running: string, onPress: () => void): MenuItem => ({
    label: busy === name ? running : label,
    disabled: !!busy,
    onPress,
  })
  // Without permission the import entry is left out, not greyed.
  return [
    ...(mayImport ? [entry('import', 'Importar histórico', 'Importando...', importSalesHistory)] : []),
    entry('export', 'Exportar vendas', 'Exportando...', exportSales),
  ]
}
