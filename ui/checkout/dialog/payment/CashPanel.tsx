/*
 * Shows one cash part of the payment: what is due, what was handed over, a few suggested sums and
 * the change. Typing in the field and pressing a suggestion both end in receive, which writes
 * receivedAmount to the payment row. Change and shortfall are kept nowhere: they are worked out
 * from the row again on each render.
 */
import { useEffect, useState } from 'react'
import { positive } from '../../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../../common/money'
import { mostCash } from '../../../../common/selling/cash'
import { isConfirmed } from '../../../pos/figures'
import type { PaymentRow } from '../../../pos/types'
import { Button } from '../../../shell/kit/buttons/Button'
import { AmountInput } from '../../../shell/kit/fields/AmountInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Notice } from '../../../shell/kit/notices/Notice'
import { updatePaymentRow } from '../../sale/payment/rows'
import { cashSuggestions } from './cash-suggestions'

/** Owed, handed over, given back: one column of figures. */
export function CashPanel({ row, index, express }: { row: PaymentRow; index: number; express?: boolean }) {
  const { amount, receivedAmount } = row
  // Needed as state of its own because an excessive value is stored as 0, so the row alone can't
  // tell it from an empty field.
  const [tooMuch, setTooMuch] = useState(false)
  // With 37.40 due and 50 received the difference is 12.60. The shortfall below subtracts the same
  // two figures the other way round.
  const change = roundCurrency(positive(receivedAmount - amount))
  const figure = moneyText(change)
  const missing = roundCurrency(positive(amount - receivedAmount))
  // biome-ignore lint/correctness/useExhaustiveDependencies: another amount, another try.
  useEffect(() => setTooMuch(false), [amount, index])

  function receive(value: number) {
    // A value above mostCash is not capped but stored as 0, while exactly mostCash is accepted.
    // The flag also decides which notice shows: the one about the maximum takes the place of the
    // one about the missing sum.
    setTooMuch(value > mostCash)
    updatePaymentRow(index, { receivedAmount: value > mostCash ? 0 : roundCurrency(positive(value)) })
  }

  return (
    <div className="cash" data-received-amount>
      {!express && (
        <p>
          <span className="caption">VALOR A PAGAR EM DINHEIRO</span>
          <b>{moneyText(amount)}</b>
        </p>
      )}
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
      <label className="field">
        <span className="caption">{express ? 'Quanto o cliente entregou?' : 'VALOR RECEBIDO EM DINHEIRO'}</span>
        <AmountInput
          large
          value={receivedAmount}
          ariaLabel={express ? 'Valor em dinheiro entregue pelo cliente' : 'Valor recebido em dinheiro'}
          readOnly={isConfirmed(row)}
          onValueChange={receive}
        />
      </label>
      <div className="suggest">
        {cashSuggestions(amount, express ? [5, 10, 20, 50, 100] : [5, 10, 20]).map((value, at) => (
          <Button
            key={value}
            aria-pressed={toCents(value) === toCents(receivedAmount)}
            disabled={isConfirmed(row)}
            onClick={() => receive(value)}
          >
            {at === 0 ? 'Valor exato' : currency(value)}
          </Button>
        ))}
      </div>
      <p>
        <span className="caption">{express ? 'TROCO PARA O CLIENTE' : 'TROCO'}</span>
        <b className="total" style={{ '--figures': figure.length } as React.CSSProperties}>
          <small>R$</small>
          {figure}
        </b>
      </p>
      {/* Last, so that nothing moves while one types. */}
      {tooMuch ? (
        <Notice type="error">Confira o valor recebido: o máximo é {currency(mostCash)}.</Notice>
      ) : (
        missing > 0 && <Notice type="error">Falta receber {currency(missing)} em dinheiro.</Notice>
      )}
    </div>
  )
}
