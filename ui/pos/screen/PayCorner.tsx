import { useMemo } from 'react'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Total } from '../../shell/kit/figures/Total'
import { checkoutPort } from '../checkout-port'
import { wayToTotal } from '../figures'
import { methodIcon } from '../payments/method-looks'
import { isWorking } from '../payments/paying'
import { quickPayments } from '../payments/quick-payments'
import { usePos } from '../state'
import { useFigures } from '../use-figures'

/** How the sum came about. */
export function Sums() {
  const figures = useFigures()
  const discount = usePos(state => state.draft.discount)
  return (
    <dl className="sums">
      {wayToTotal(figures, discount)
        .filter(([, amount], index) => index === 0 || amount > 0)
        .map(([name, amount, sign]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>
              {sign}
              {moneyText(amount)}
            </dd>
          </div>
        ))}
    </dl>
  )
}

/** The usual ways of paying, one press from the sale. */
export function PayKeys({ keys }: { keys: Record<string, string> }) {
  const methods = usePos(state => state.paymentMethods)
  const empty = usePos(state => !state.draft.cart.length || !state.cashSession || isWorking(state))
  const quick = useMemo(() => quickPayments(methods), [methods])
  const { startReceiving } = checkoutPort
  return (
    <Keys
      label="Formas de pagamento"
      keys={(startReceiving ? quick : []).map(({ method, action, label }) => ({
        id: String(method.id),
        label,
        icon: methodIcon(method),
        shortcut: keys[action],
        disabled: empty,
      }))}
      onPress={id => {
        const { kind } = quick.find(({ method }) => String(method.id) === id)!
        const express = kind !== 'pix' && kind !== 'credit'
        startReceiving?.(Number(id), false, { express, autoProcess: kind === 'pix' })
      }}
    />
  )
}

/** The lower right corner: the next step, with the sum on it. */
export function PayCorner({ keys, onOpenCash }: { keys: Record<string, string>; onOpenCash?: () => void }) {
  const { checkoutTotal } = useFigures()
  const busy = usePos(isWorking)
  const empty = usePos(state => !state.draft.cart.length && !state.draft.tableId)
  const closed = usePos(state => state.cashKnown && !state.cashSession)
  if (closed && onOpenCash)
    return (
      <button type="button" className="pay primary" onClick={onOpenCash}>
        <span>Abrir frente de caixa</span>
        <span>
          <Kbd>{keys.open_cash_action}</Kbd>
        </span>
      </button>
    )
  return (
    <button
      type="button"
      className="pay primary"
      disabled={empty || busy || !checkoutPort.startReceiving}
      aria-busy={busy || undefined}
      onClick={() => checkoutPort.startReceiving?.(null, false, { methodPicker: true })}
    >
      <span>
        Receber <Kbd>{keys.finish_sale}</Kbd>
      </span>
      <Total of={checkoutTotal} />
    </button>
  )
}
