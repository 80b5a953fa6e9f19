import { moneyText } from '../../../shell/kit/fields/money-text'

/** Money that came in or went out, or what is over and what is missing. */
export const Signed = ({ of: amount }: { of: number }) => (
  <b className={amount < 0 ? 'loss' : amount > 0 ? 'gain' : undefined}>
    {amount < 0 ? '− ' : amount > 0 ? '+ ' : ''}
    {moneyText(Math.abs(amount))}
  </b>
)
