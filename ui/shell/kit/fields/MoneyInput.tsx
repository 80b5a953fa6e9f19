import { type ComponentProps, use, useEffect, useRef } from 'react'
import { IsLabelled } from './Field'
import { moneyText, parseMoneyInput } from './money-text'
import { TypedInput } from './TypedInput'

/** Null: nothing was typed. That is not 0, and stays so until somebody types. */
export type TypedAmount = number | null

export type MoneyInputProps = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'type' | 'defaultValue' | 'ref'
> & {
  value: TypedAmount | undefined
  /** Told with every readable keystroke, and once more when the field is left. */
  onValueChange(value: TypedAmount): void
  /** Why a form cannot be sent with this amount; said at the field. */
  refusal?: string
  /** More than two for unit costs. */
  decimals?: number
  min?: number
  /** Reads the typed text, where a dot means something else than usual. */
  parse?: typeof parseMoneyInput
  ariaLabel?: string
  /** For the one sum that a dialog is about. */
  large?: boolean
}

export function MoneyInput({
  value = null,
  onValueChange,
  refusal,
  decimals: places = 2,
  // What may be refused is read as it was typed: a minus must not stand for nothing.
  min = refusal === undefined ? 0 : Number.NEGATIVE_INFINITY,
  parse = parseMoneyInput,
  ariaLabel,
  className = '',
  large,
  ...field
}: MoneyInputProps) {
  const decimals = Math.max(2, places)
  const isLabelled = use(IsLabelled)
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => input.current?.setCustomValidity(refusal ?? ''), [refusal])
  return (
    <TypedInput<TypedAmount>
      // A 0 that stands there is seen while one types over it; where nothing was typed, nothing stands.
      placeholder={value === null ? '' : '0,00'}
      aria-required={refusal === undefined ? undefined : true}
      {...field}
      ref={input}
      frame={large ? 'input money large' : 'input money'}
      before="R$"
      className={`currency-number-input ${className}`.trim()}
      aria-label={ariaLabel ?? (isLabelled ? undefined : 'Valor em dinheiro')}
      written={value === null ? '' : moneyText(value, decimals)}
      typing={{
        value,
        plain: () => (value ? moneyText(value, decimals, false) : ''),
        clean: typed => typed.replace(/[^\d,.-]/g, ''),
        read: text => parse(text, min, decimals) ?? (text.trim() ? undefined : null),
        onValue: onValueChange,
      }}
    />
  )
}
