import { useEffect, useRef, useState } from 'react'
import { mostCash } from '../../../common/cash'
import { currency } from '../../../common/money'
import { MoneyInput, type MoneyInputProps } from '../../shell/kit/fields/MoneyInput'

export type MoneyFieldProps = Omit<MoneyInputProps<number>, 'value' | 'onValueChange' | 'emptyValue'> & {
  name: string
  /** Followed until somebody types: it may arrive later than the field. */
  defaultValue?: unknown
}

/** An amount that a form reads when it is sent. Emptied, it is 0; a `required` one must be typed, even a 0. */
export function MoneyField({ defaultValue = 0, ...field }: MoneyFieldProps) {
  const [typed, setTyped] = useState<number | null>(null)
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    const tooMuch = typed !== null && typed > mostCash
    input.current?.setCustomValidity(tooMuch ? `Confira o valor: o máximo é ${currency(mostCash)}.` : '')
  }, [typed])

  return (
    <MoneyInput
      aria-required
      placeholder="0,00"
      {...field}
      ref={input}
      value={typed ?? (Number(defaultValue) || 0)}
      emptyValue={0}
      onValueChange={value => setTyped(value)}
    />
  )
}
