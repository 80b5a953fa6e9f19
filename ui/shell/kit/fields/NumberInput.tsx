import { Minus, Plus } from 'lucide-react'
import { type ComponentProps, use } from 'react'
import { IconButton } from '../buttons/IconButton'
import { IsLabelled } from './Field'
import { cleanNumberText, numberText, readNumber } from './number-text'
import { TypedInput } from './TypedInput'

export type NumberInputProps = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'max' | 'step' | 'type' | 'defaultValue'
> & {
  value: number | null | undefined
  /** Told with every readable keystroke, never by merely going through the field. Emptied, it goes back to its number. */
  onValueChange(value: number): void
  decimals?: number
  /** 0 unless told otherwise; `null` is no lower bound. */
  min?: number | null
  max?: number
  ariaLabel?: string
  /** Puts less and more at the sides, for a quantity that fingers change. */
  step?: number
  large?: boolean
}

export function NumberInput({
  value,
  onValueChange,
  decimals = 3,
  min = 0,
  max,
  ariaLabel,
  className = '',
  step,
  large,
  ...field
}: NumberInputProps) {
  const rules = { min: min ?? undefined, max, decimals }
  const by = (change: number) => onValueChange(readNumber(String((Number(value) || 0) + change), rules) ?? 0)
  // Among several controls, a label names the first one.
  const isLabelled = use(IsLabelled) && !step
  const off = field.readOnly || field.disabled
  return (
    <TypedInput<number | null>
      {...field}
      frame={['input', step && 'stepper', large && 'large'].filter(Boolean).join(' ')}
      // Tab leads to the figure: typed on a button, it would be lost.
      before={
        step && <IconButton icon={Minus} label="Diminuir" tabIndex={-1} disabled={off} onClick={() => by(-step)} />
      }
      after={step && <IconButton icon={Plus} label="Aumentar" tabIndex={-1} disabled={off} onClick={() => by(step)} />}
      className={`smart-number-input ${className}`.trim()}
      aria-label={ariaLabel ?? (isLabelled ? undefined : 'Valor numérico')}
      written={value === null || value === undefined ? '' : numberText(value, decimals)}
      typing={{
        value: value ?? null,
        plain: () => (Number(value) ? String(value).replace('.', ',') : ''),
        clean: cleanNumberText,
        read: text => readNumber(text, rules) ?? undefined,
        onValue: number => number !== null && onValueChange(number),
      }}
    />
  )
}
