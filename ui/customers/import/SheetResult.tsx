import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { counted } from './counts'
import type { ChosenSheet } from './use-sheets'

/** What became of a file. */
export function SheetResult({ step, sheet: { result } }: { step: string; sheet: ChosenSheet }) {
  if (!result) return null
  return (
    <>
      <Head level={1} above={step} title="Importado" />
      <div className="figures">
        <Figure name="novo(s)">{counted(result.created)}</Figure>
        <Figure name="atualizado(s)">{counted(result.updated)}</Figure>
        <Figure name="restaurado(s)">{counted(result.restored)}</Figure>
        <Figure name="sem alteração">{counted(result.unchanged)}</Figure>
      </div>
    </>
  )
}
