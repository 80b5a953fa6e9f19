/*
 * Sums up the outcome of an import as one Portuguese line for the user. An invoice that was
 * imported before gets a fixed sentence; otherwise the counts are joined with bullets, first what
 * was left out or not linked, then stock and new products, then corrections.
 */
import type { AlreadyImported, ImportedInvoice } from '../../../../common/purchasing/import'
import { formatQuantity3 } from '../../../shell/words/formats'

/** What became of the invoice, in one line. */
export function importedText(result: AlreadyImported | ImportedInvoice): string {
  // Returning here also narrows the type: the counts read below belong to the other outcome.
  if (result.alreadyImported) return 'Esta NF-e já estava importada. Nada foi duplicado.'
  const { applied, invoice, updatedExisting } = result
  const parts: [count: number, words: string][] = [
    [applied.excludedItems, 'excluídos por seleção'],
    [applied.unlinkedItems, 'sem vínculo com produto'],
    [applied.inactiveLinkedItems, 'vinculados a produtos inativos (consulte o filtro Inativos)'],
  ]
  const more: [count: number, words: string][] = [
    [applied.convertedPackageItems, 'embalagem(ns) fracionada(s)'],
    [applied.adjustedCostItems, 'custo(s) corrigido(s)'],
    [applied.adjustedInternalCodes.length, 'código(s) interno(s) gerado(s) para evitar repetição'],
  ]
  // A count of 0 yields an empty list, which flatMap drops, so these parts appear just when there
  // is something to tell. Stock and new products are told even at 0.
  const told = (counts: typeof parts) => counts.flatMap(([count, words]) => (count ? `${count} ${words}` : []))
  return [
    `${updatedExisting ? 'Entrada atualizada' : 'Nota lançada'} ${invoice.number}`.trim(),
    `${applied.items}/${applied.sourceItemCount} itens importados`,
    ...told(parts),
    `${applied.stockAppliedItems} item(ns) no estoque`,
    `${formatQuantity3(applied.stockAppliedUnits)} unidade(s) aplicada(s)`,
    `${applied.createdProducts} produto(s) novo(s)`,
    ...told(more),
  ].join(' • ')
}
