import type { CostEntry } from '../../../../common/finance/cost'
import { ChoiceField, Options } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { paymentChoices } from '../words'

export type Repeated = { recurrence: CostEntry['recurrence']; count: number }

const recurrences = [
  ['one_time', 'Única'],
  ['monthly', 'Mensal'],
  ['installment', 'Parcelada'],
] as const

const natures = [
  ['fixed', 'Despesa fixa'],
  ['variable', 'Despesa variável'],
] as const

const mostMonths = 120

/** How an expense is paid, and how often. What is repeated already is put right month by month. */
export function ExpenseFields({
  entry,
  repeated,
  onRepeat,
}: {
  entry: CostEntry | undefined
  repeated: Repeated
  onRepeat(repeated: Repeated): void
}) {
  const { recurrence, count } = repeated
  const countLabel = recurrence === 'monthly' ? 'Quantos meses lançar' : 'Quantidade de parcelas'
  return (
    <>
      <Field label="Como foi pago">
        <select className="input" name="method" defaultValue={entry?.payment_method ?? 'cash'}>
          <Options of={paymentChoices} />
        </select>
      </Field>
      <Field label="Tipo">
        <select className="input" name="nature" defaultValue={entry?.fixed_variable ?? 'variable'}>
          <Options of={natures} />
        </select>
      </Field>
      {!entry && (
        <ChoiceField
          label="Recorrência"
          value={recurrence}
          choices={recurrences}
          onChange={recurrence => onRepeat({ ...repeated, recurrence })}
        />
      )}
      {recurrence !== 'one_time' && (
        <Field label={countLabel}>
          <NumberInput
            ariaLabel={countLabel}
            step={1}
            decimals={0}
            min={1}
            max={mostMonths}
            value={count}
            onValueChange={count => onRepeat({ ...repeated, count })}
          />
        </Field>
      )}
    </>
  )
}
