import { useEffect, useRef, useState } from 'react'
import { currency } from '../../../common/money'
import { mostCash } from '../../../common/selling/cash'
import { MoneyInput, type MoneyInputProps } from '../../shell/kit/fields/MoneyInput'

export type MoneyFieldProps = Omit<MoneyInputProps<number>, 'value' | 'onValueChange' | 'emptyValue'> & {
  name: string
  /** Followed until somebody types: it may arrive later than the field. */
  defaultValue?: unknown
}

function refusalOf(amount: number): string {
  if (amount < 0) return 'Informe o valor sem o sinal de menos.'
  return amount > mostCash ? `Confira o valor: o máximo é ${currency(mostCash)}.` : ''
}

/** An amount that a form reads when it is sent. Emptied, it is 0; a `required` one must be typed, even a 0. */
export function MoneyField({ defaultValue = 0, ...field }: MoneyFieldProps) {
  const [typed, setTyped] = useState<number | null>(null)
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    input.current?.setCustomValidity(refusalOf(typed ?? 0))
  }, [typed])

  return (
    <MoneyInput
      aria-required
      placeholder="0,00"
      // Read as it was typed, so that it can be refused: a minus must not open the register with nothing in it.
      min={-mostCash}
      {...field}
      ref={input}
      value={typed ?? (Number(defaultValue) || 0)}
      emptyValue={0}
      onValueChange={value => setTyped(value)}
    />
  )
}
