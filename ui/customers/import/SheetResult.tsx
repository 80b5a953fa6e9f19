/*
 * Shows the figures that came back from the commit of one sheet. The two kinds of result are told
 * apart by their fields, not by the kind of the sheet: a result with imported is one of accounts,
 * any other is one of customers. Suppliers and customers created along with accounts appear when
 * there are some.
 */
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { counted } from './counts'
import type { ChosenSheet } from './use-sheets'

/** What became of a file. */
export function SheetResult({ step, sheet: { result } }: { step: string; sheet: ChosenSheet }) {
  // The result is set together with the state done, so a sheet that waits, runs or has failed on
  // its first try draws nothing here.
  if (!result) return null
  return (
    <>
      <Head level={1} above={step} title="Importado" />
      {'imported' in result ? (
        <div className="figures">
          <Figure name="conta(s) nova(s)">{counted(result.imported)}</Figure>
          <Figure name="atualizada(s)">{counted(result.updated)}</Figure>
          <Figure name="já reconhecida(s)">{counted(result.duplicates)}</Figure>
          {result.suppliersCreated > 0 && (
            <Figure name="fornecedor(es) cadastrado(s)">{counted(result.suppliersCreated)}</Figure>
          )}
          {result.customersCreated > 0 && (
            <Figure name="cliente(s) cadastrado(s)">{counted(result.customersCreated)}</Figure>
          )}
        </div>
      ) : (
        <div className="figures">
          <Figure name="novo(s)">{counted(result.created)}</Figure>
          <Figure name="atualizado(s)">{counted(result.updated)}</Figure>
          <Figure name="restaurado(s)">{counted(result.restored)}</Figure>
          <Figure name="sem alteração">{counted(result.unchanged)}</Figure>
        </div>
      )}
    </>
  )
}
