/*
 * Draws the two halves of a part payment: the ways of paying, and the amounts with the change.
 * Neither half keeps a figure of its own: typing and presses go to the functions that change the
 * shared form, and the new values come back as props. The one thing remembered here is whether the
 * further methods are unfolded. The fixed flag closes both halves to changes, so the caller sets
 * it while work is under way or once the money has come in.
 */
import { Wallet } from 'lucide-react'
import { type CSSProperties, useState } from 'react'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { paymentProviderLabel } from '../../checkout/charge/methods'
import { cashSuggestions } from '../../checkout/dialog/payment/cash-suggestions'
import { methodHint, methodIcon } from '../../pos/payments/method-looks'
import { quickPayments } from '../../pos/payments/quick-payments'
import { usePos } from '../../pos/state'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { AmountInput } from '../../shell/kit/fields/AmountInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { changePartialAmount, choosePartialMethod, partialMethods } from './pay'
import { changeForm, type TablePartialForm } from './state'

/** The ways of paying as the payment of a sale lists them; what else the shop takes unfolds. */
export function Methods({ chosen, fixed, keys }: { chosen: number; fixed: boolean; keys: Record<string, string> }) {
  const config = usePos(({ paymentConfig }) => paymentConfig)
  // Unfolding goes one way: nothing here folds the list again while the component stays mounted.
  const [more, setMore] = useState(false)
  // Store credit is already left out of this list, so nothing below has to filter it again.
  const methods = partialMethods()
  const quick = quickPayments(methods)
  // Compared by id, so a method that has a quick entry is not listed a second time among the
  // others.
  const others = methods.filter(method => !quick.some(entry => entry.method.id === method.id))
  // While folded, a chosen method from the others still shows, so the selection does not vanish
  // from view. With three others and one of them chosen, one is shown and the unfolding entry
  // stays, because 3 > 1. With a single other that is chosen, 1 > 1 fails and the entry goes.
  const shown = more ? others : others.filter(({ id }) => id === chosen)
  return (
    <>
      {[
        ...quick.map(({ method, action }) => ({ method, key: keys[action] })),
        ...shown.map(method => ({ method, key: undefined })),
      ].map(({ method, key }) => (
        <MenuEntry
          key={method.id}
          icon={methodIcon(method)}
          small={methodHint(method, config)}
          shortcut={key}
          aria-pressed={method.id === chosen}
          disabled={fixed}
          onClick={() => choosePartialMethod(method)}
        >
          {paymentProviderLabel(method, config)}
        </MenuEntry>
      ))}
      {!more && others.length > shown.length && (
        <MenuEntry
          icon={Wallet}
          small="Selecionar ou trocar forma cadastrada"
          tag={String(others.length)}
          disabled={fixed}
          onClick={() => setMore(true)}
        >
          Outras formas
        </MenuEntry>
      )}
    </>
  )
}

/**
 * Here remaining is what the table still owes before this part is taken off, and cash says whether
 * the chosen method is cash.
 */
type AmountsProps = { form: TablePartialForm; remaining: number; cash: boolean; fixed: boolean }

/** What this guest pays, handed over and gets back. */
export function Amounts({ form, remaining, cash, fixed }: AmountsProps) {
  const { amount, receivedAmount } = form
  // Never below zero: 50 received for a part of 30 gives 20 back, while 20 received shows 0
  // instead of -10. Too little cash is refused when the form is submitted.
  const change = roundCurrency(Math.max(0, receivedAmount - amount))
  return (
    <div className="cash">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
      <label className="field" data-part-amount>
        <span className="caption">VALOR DESTA PARTE</span>
        <AmountInput
          large
          value={amount}
          ariaLabel="Valor desta parte"
          readOnly={fixed}
          onValueChange={changePartialAmount}
        />
      </label>
      <div className="suggest">
        {[1, 2, 3, 4].map(parts => {
          // The share is of what is still open, not of the whole bill. With 90 open the buttons
          // give 90, 45, 30 and 22.50. Once 30 of it is paid, 60 is open and halving gives 30
          // again. Shares are compared in cents, so a typed amount that equals one marks its
          // button as pressed.
          const share = roundCurrency(remaining / parts)
          return (
            <Button
              key={parts}
              aria-pressed={amount > 0 && toCents(share) === toCents(amount)}
              disabled={fixed}
              onClick={() => changePartialAmount(share)}
            >
              {parts === 1 ? 'Tudo' : `÷ ${parts}`}
            </Button>
          )
        })}
      </div>
      {cash && (
        <>
          {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
          <label className="field" data-received-amount>
            <span className="caption">VALOR RECEBIDO EM DINHEIRO</span>
            <AmountInput
              large
              value={receivedAmount}
              ariaLabel="Valor recebido em dinheiro"
              readOnly={fixed}
              onValueChange={received => changeForm({ receivedAmount: received })}
            />
          </label>
          <div className="suggest">
            {cashSuggestions(amount, [5, 10, 20, 50]).map((value, at) => (
              <Button
                key={value}
                aria-pressed={toCents(value) === toCents(receivedAmount)}
                disabled={fixed}
                onClick={() => changeForm({ receivedAmount: value })}
              >
                {at === 0 ? 'Valor exato' : currency(value)}
              </Button>
            ))}
          </div>
          <p>
            <span className="caption">TROCO</span>
            <b className="total" style={{ '--figures': moneyText(change).length } as CSSProperties}>
              <small>R$</small>
              {moneyText(change)}
            </b>
          </p>
        </>
      )}
    </div>
  )
}
