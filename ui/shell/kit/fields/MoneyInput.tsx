import type { ComponentProps } from 'react'
import { moneyText, parseMoneyInput } from './money-text'
import { TypedInput } from './TypedInput'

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
  decimals: places = 2,
  min = 0,
  ariaLabel = 'Valor em dinheiro',
  className = '',
  large,
  ...field
}: MoneyInputProps<Empty>) {
  const decimals = Math.max(2, places)
  return (
    <TypedInput<number | Empty | null | undefined>
      {...field}
      frame={large ? 'input money large' : 'input money'}
      before="R$"
      className={`currency-number-input ${className}`.trim()}
      aria-label={ariaLabel}
      written={moneyText(value, decimals)}
      typing={{
        value,
        plain: () => (Number(value) ? moneyText(value, decimals, false) : ''),
        clean: typed => typed.replace(/[^\d,.-]/g, ''),
        read: text => parseMoneyInput(text, min, decimals) ?? (text.trim() ? undefined : emptyValue),
        onValue: value => onValueChange(value as number | Empty),
      }}
    />
  )
}
