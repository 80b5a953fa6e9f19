import { Minus, Plus } from 'lucide-react'
import type { ComponentProps } from 'react'
import { IconButton } from '../buttons/IconButton'
import { cleanNumberText, numberText, readNumber } from './number-text'
import { useTypedText } from './use-typed-text'

export type NumberInputProps = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'max' | 'step' | 'type' | 'defaultValue'
> & {
  value: number | null | undefined
  /** Told with every readable keystroke, and always when the field is left. */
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
  name = '',
  decimals = 3,
  min = 0,
  max,
  ariaLabel = 'Valor numérico',
  className = '',
  readOnly = false,
  step,
  large,
  ...field
}: NumberInputProps) {
  const rules = { min: min ?? undefined, max, decimals }
  const { text, held, typed } = useTypedText<number | null | undefined>({
    value,
    readOnly,
    plain: () => (Number(value) ? String(value).replace('.', ',') : ''),
    clean: cleanNumberText,
    read: text => readNumber(text, rules) ?? undefined,
    onValue: value => onValueChange(value ?? 0),
    always: true,
    handlers: field,
  })

  const by = (change: number) => onValueChange(readNumber(String((Number(value) || 0) + change), rules) ?? 0)
  const off = readOnly || field.disabled

  return (
    <span className={['input', step && 'stepper', large && 'large'].filter(Boolean).join(' ')}>
      {name && <input type="hidden" name={name} value={String(held ?? 0)} />}
      {step && <IconButton icon={Minus} label="Diminuir" disabled={off} onClick={() => by(-step)} />}
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        {...typed}
        type="text"
        inputMode="decimal"
        aria-label={ariaLabel}
        className={`smart-number-input ${className}`.trim()}
        readOnly={readOnly}
        value={text ?? numberText(value, decimals)}
      />
      {step && <IconButton icon={Plus} label="Aumentar" disabled={off} onClick={() => by(step)} />}
    </span>
  )
}
