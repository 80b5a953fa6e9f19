/*
 * Offers the optional report as a select inside a form and reads the choice back from the FormData
 * when that form is sent.
 */
import type { CloseReportChoice } from '../../../common/selling/cash'
import { Field } from '../../shell/kit/fields/Field'

/** What an owner or administrator wants on paper when the cash is closed. */
export function PrintChoice() {
  return (
    <Field label="Ao fechar, imprimir (opcional)">
      <select className="input" name="printReport" defaultValue="none">
        <option value="none">Não imprimir agora</option>
        <option value="cash">Resumo completo deste caixa</option>
        <option value="day">Relatório consolidado do dia</option>
      </select>
    </Field>
  )
}

/**
 * A form without this field gives null, which counts as 'none'.
 */
export const printChoiceOf = (values: FormData): CloseReportChoice =>
  (values.get('printReport') as CloseReportChoice | null) ?? 'none'
