import { moneyText } from '../fields/money-text'

/** The sum that is read from the other side of the counter. */
export function Total({ of: amount }: { of: number }) {
  const figure = moneyText(amount)
  return (
    <b className={figure.length > 8 ? 'total long' : 'total'}>
      <small>R$</small>
      {figure}
    </b>
  )
}
