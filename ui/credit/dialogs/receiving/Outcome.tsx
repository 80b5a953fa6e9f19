import type { CSSProperties } from 'react'
import { moneyText } from '../../../shell/kit/fields/money-text'

/** The figure that somebody acts on, as large as it fits. */
export function Outcome({ caption, amount }: { caption: string; amount: number }) {
  const figure = moneyText(amount)
  return (
    <p>
      <span className="caption">{caption}</span>
      <b className="total" style={{ '--figures': figure.length } as CSSProperties}>
        <small>R$</small>
        {figure}
      </b>
    </p>
  )
}
