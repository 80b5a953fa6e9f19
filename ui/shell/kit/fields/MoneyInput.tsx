import type { ComponentProps } from 'react'
import { moneyText, parseMoneyInput } from './money-text'
import { useTypedText } from './use-typed-text'

export type MoneyInputProps<Empty = never> = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'type' | 'defaultValue'
> & {
  value: number | Empty | null | undefined
  /** Told with every readable keystroke, and once more when the field is left. */
  onValueChange(value: number | Empty): void
  /** The value of an emptied field. Without it, an emptied field goes back to what it held. */
  emptyValue?: Empty
  /** More than two for unit costs. */
  decimals?: number
  min?: number
  ariaLabel?: string
  /** For the one sum that a dialog is about. */
  large?: boolean
}

export function MoneyInput<Empty = never>({
  value,
  onValueChange,
  emptyValue,
  name = '',
  decimals: places = 2,
  min = 0,
  ariaLabel = 'Valor em dinheiro',
  className = '',
  readOnly = false,
  large,
  ...field
}: MoneyInputProps<Empty>) {
  const decimals = Math.max(2, places)
  const { text, held, typed } = useTypedText<number | Empty | null | undefined>({
    value,
    readOnly,
    plain: () => (Number(value) ? moneyText(value, decimals, false) : ''),
    clean: typed => typed.replace(/[^\d,.-]/g, ''),
    read: text => parseMoneyInput(text, min, decimals) ?? (text.trim() ? undefined : emptyValue),
    onValue: value => onValueChange(value as number | Empty),
    handlers: field,
  })

  return (
    <span className={large ? 'input money large' : 'input money'}>
      R$
      {name && <input type="hidden" name={name} value={String(held ?? '')} />}
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        {...typed}
        type="text"
        inputMode="decimal"
        aria-label={ariaLabel}
        className={`currency-number-input ${className}`.trim()}
        readOnly={readOnly}
        value={text ?? moneyText(value, decimals)}
      />
    </span>
  )
}
