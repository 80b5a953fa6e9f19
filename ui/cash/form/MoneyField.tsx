import { useState } from 'react'
import { MoneyInput, type MoneyInputProps } from '../../shell/kit/fields/MoneyInput'

export type MoneyFieldProps = Omit<MoneyInputProps<number>, 'value' | 'onValueChange' | 'emptyValue'> & {
  name: string
  /** Followed until somebody types: it may arrive later than the field. */
  defaultValue?: unknown
}

/** An amount that a form reads when it is sent. Emptied, it is 0; a `required` one must be typed, even a 0. */
export function MoneyField({ defaultValue = 0, ...field }: MoneyFieldProps) {
  const [typed, setTyped] = useState<number | null>(null)

  return (
    <MoneyInput
      aria-required
      placeholder="0,00"
      {...field}
      value={typed ?? (Number(defaultValue) || 0)}
      emptyValue={0}
      onValueChange={value => setTyped(value)}
    />
  )
}
