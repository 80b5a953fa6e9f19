import { useState } from 'react'
import { currency } from '../../../common/money'
import { mostCash } from '../../../common/selling/cash'
import { MoneyInput, type MoneyInputProps, type TypedAmount } from '../../shell/kit/fields/MoneyInput'

export type MoneyFieldProps = Omit<MoneyInputProps, 'value' | 'onValueChange' | 'refusal'> & {
  name: string
  /** Followed until somebody types: it may arrive later than the field. */
  defaultValue?: TypedAmount
  /** What is said while nothing is typed: "Informe o dinheiro contado na gaveta." */
  missing: string
}

/** Why money cannot be put into the register, taken out of it or counted in it like this. */
export function refusalOf(amount: TypedAmount, missing: string): string {
  if (amount === null) return missing
  if (amount < 0) return 'Informe o valor sem o sinal de menos.'
  return amount > mostCash ? `Confira o valor: o máximo é ${currency(mostCash)}.` : ''
}

/** An amount that a form reads when it is sent. It must be typed, even a 0. */
export function MoneyField({ defaultValue = null, missing, ...field }: MoneyFieldProps) {
  const [typed, setTyped] = useState<TypedAmount | undefined>()
  const amount = typed === undefined ? defaultValue : typed
  return <MoneyInput {...field} refusal={refusalOf(amount, missing)} value={amount} onValueChange={setTyped} />
}
