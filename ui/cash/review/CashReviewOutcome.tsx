/*
 * Shows which result a review will get and lets the person choose where the figures leave a
 * choice. The forced result is derived on each render and the person's own choice is kept apart in
 * state. The submit step applies the same rule to the form values again, so the two must be
 * changed together.
 */
import { useState } from 'react'
import { toCents } from '../../../common/money'
import { Check } from '../../shell/kit/choices/Check'
import { Head } from '../../shell/kit/figures/Head'
import type { ReviewStatus } from './submit'

/** What confirming will record. A difference decides it; without one, the person may still object. */
export function CashReviewOutcome({
  difference,
  methodDivergence,
}: {
  /** Null as long as the cash is not counted. */
  difference: number | null
  /**
   * Comes from the non-cash lines, and can force a divergence even when the drawer agrees to the
   * cent.
   */
  methodDivergence: boolean
}) {
  // Survives a forced divergence: once the figures agree again, the earlier choice counts again.
  const [chosen, setChosen] = useState<ReviewStatus>('reviewed')
  const counted = difference !== null
  // A cent is enough, but without a cash count nothing is decided, not even when another way of
  // paying differs.
  const differs = counted && (toCents(difference) !== 0 || methodDivergence)
  // False while uncounted, so neither radio is checked.
  const status = counted && (differs ? 'divergent' : chosen)
  const reason = toCents(difference)
    ? 'A diferença no dinheiro será mantida no relatório.'
    : methodDivergence
      ? 'Há diferença nas formas de pagamento conferidas.'
      : 'Os valores conferidos estão de acordo com o esperado.'
  return (
    <>
      {counted ? (
        <Head
          above="RESULTADO AO CONFIRMAR"
          title={status === 'divergent' ? 'Conferido com divergência' : 'Conferido e aprovado'}
          below={`${reason} Conferir registra a análise, sem apagar o fechamento original.`}
        />
      ) : (
        <Head
          above="RESULTADO AO CONFIRMAR"
          title="Falta o valor conferido"
          below="Conte o dinheiro da gaveta e informe o valor acima. Sem ele nada é registrado."
        />
      )}
      <fieldset aria-label="Resultado da conferência" disabled={!counted}>
        <Check
          type="radio"
          name="status"
          value="reviewed"
          disabled={differs}
          checked={status === 'reviewed'}
          onChange={() => setChosen('reviewed')}
        >
          Conferido e aprovado
        </Check>
        <Check
          type="radio"
          name="status"
          value="divergent"
          checked={status === 'divergent'}
          onChange={() => setChosen('divergent')}
        >
          Conferido com divergência
        </Check>
      </fieldset>
    </>
  )
}
