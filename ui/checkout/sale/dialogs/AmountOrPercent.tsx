import { Button } from '../../../shell/kit/buttons/Button'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'

type Mode = 'fixed' | 'percent'

type AmountOrPercentProps = {
  of: 'desconto' | 'acréscimo'
  mode: Mode
  value: number
  onChange(mode: Mode, value: number): void
  /** What is asked for most. */
  usual: readonly (readonly [label: string, mode: Mode, value: number])[]
}

/** What changes a sale's total: so many reais, or a part of it. */
export function AmountOrPercent({ of, mode, value, onChange, usual }: AmountOrPercentProps) {
  return (
    <div className="adjustment">
      <Segmented
        label={`Calcular ${of} por`}
        choices={[
          { value: 'fixed', label: 'R$ Valor' },
          { value: 'percent', label: '% Percentual' },
        ]}
        value={mode}
        onChange={next => onChange(next, 0)}
      />
      {mode === 'percent' ? (
        <Field key="percent" label={`Percentual de ${of} (%)`}>
          <NumberInput
            large
            autoFocus
            ariaLabel={`Percentual de ${of}`}
            decimals={2}
            value={value}
            onValueChange={next => onChange(mode, next)}
          />
        </Field>
      ) : (
        <Field key="fixed" label={`Valor do ${of} (R$)`}>
          <MoneyInput
            large
            autoFocus
            ariaLabel={`Valor do ${of}`}
            value={value}
            onValueChange={next => onChange(mode, next ?? 0)}
          />
        </Field>
      )}
      <fieldset className="suggest" aria-label={of === 'desconto' ? 'Descontos rápidos' : 'Acréscimos rápidos'}>
        {usual.map(([label, usualMode, amount]) => (
          <Button
            key={label}
            aria-pressed={mode === usualMode && value === amount}
            onClick={() => onChange(usualMode, amount)}
          >
            {label}
          </Button>
        ))}
      </fieldset>
    </div>
  )
}
