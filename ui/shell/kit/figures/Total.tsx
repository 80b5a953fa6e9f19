import { moneyText } from '../fields/money-text'

/** The sum that is read from the other side of the counter. */
export function Total({ of: amount }: { of: number }) {
  const figure = moneyText(amount)
  const size = figure.length > 10 ? 'total longest' : figure.length > 8 ? 'total long' : 'total'
  return (
    <b className={size}>
      <small>R$</small>
      {figure}
    </b>
  )
}
