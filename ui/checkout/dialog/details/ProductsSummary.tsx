/*
 * Renders the sale as a bill: a row per cart line, a subtotal with whichever adjustments apply,
 * the total, and below it the question whether returnable containers are paid now. The answer is
 * kept in the shared pos state as returnableDepositMode, which is '' while the question is open
 * and then 'paid' or 'unpaid'. DepositChoice sets it, and the rows read it back through checkout
 * to show a container with its price or as not charged. The totals arrive ready in
 * checkout.figures; only the row amounts are worked out here.
 */
import { type KeyboardEvent, useRef } from 'react'
import { isSet, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import type { CartLine } from '../../../../common/selling/sale'
import { formatQuantityWithUnit, quantityPriceDiscount } from '../../../pos/measures'
import { unitSuffix } from '../../../pos/screen/ProductCard'
import { setPos } from '../../../pos/state'
import { Check } from '../../../shell/kit/choices/Check'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { answerDeposit, goOnToTerms } from '../../sale/deposit-question'
import { surchargeName } from '../surcharge-name'
import type { Checkout } from '../use-checkout'

/** Every line of the sale, and whether its containers are paid now. */
export function ProductsSummary({ checkout }: { checkout: Checkout }) {
  const { state, draft, figures } = checkout
  const { cart, discount } = draft
  // With all three adjustments at zero the bill goes straight from the lines to the total. One
  // above zero is enough to bring in the subtotal, followed by just the adjustments that are above
  // zero.
  const { saleSurchargeAmount: surcharge, petPlanCredit } = figures
  // Only an explicit 'unpaid' takes the charge away. While the mode is still '', containers keep
  // their price and the notice about the included deposit stays visible.
  const unpaid = state.returnableDepositMode === 'unpaid'
  return (
    <section>
      <header>
        <h3>Produtos da venda</h3>
        <span className="tag">{cart.length}</span>
      </header>
      <dl className="bill">
        {cart.map((line, index) => (
          <SoldLine key={line.line_key || index} line={line} unpaid={unpaid} />
        ))}
        {(surcharge > 0 || discount > 0 || petPlanCredit > 0) && (
          <>
            <Line name="Subtotal" strong>
              {currency(figures.itemsSubtotal)}
            </Line>
            {surcharge > 0 && (
              <Line name={surchargeName(draft)} strong>
                + {currency(surcharge)}
              </Line>
            )}
            {discount > 0 && (
              <Line name="Desconto" strong>
                - {currency(discount)}
              </Line>
            )}
            {petPlanCredit > 0 && (
              <Line name="Créditos do plano" strong>
                - {currency(petPlanCredit)}
              </Line>
            )}
          </>
        )}
        <Line name="Total da venda" strong>
          {currency(figures.checkoutTotal)}
        </Line>
      </dl>
      {!unpaid && cart.some(line => isSet(line.returnable_enabled)) && (
        <Notice>
          <strong>Vasilhame incluído no total</strong>
          <br />
          Escolha se o depósito foi recebido e vincule um cliente. A devolução e o prazo ficarão na ficha dele.
        </Notice>
      )}
      {figures.deposit > 0 && <DepositChoice checkout={checkout} />}
    </section>
  )
}

function SoldLine({ line, unpaid }: { line: CartLine; unpaid: boolean }) {
  const saved = quantityPriceDiscount(line)
  const container = isReturnableSaleCharge(line)
  // A variant name takes over as the heading and pushes the product name into the small print.
  // Without a variant the product name is the heading and is not repeated below.
  const variant = textOf(line.variant_name)
  const free = container && unpaid
  // Each condition that fails leaves a falsy value, which filter(Boolean) removes, so only real
  // texts are rendered and can serve as keys.
  const about = [
    variant && line.name,
    saved > 0 && `Por quantidade: − ${currency(saved)} · ${currency(line.price)} cada`,
    container &&
      (unpaid
        ? 'Vasilhame a devolver ou acertar • não cobrado nesta venda'
        : 'Vasilhame vinculado • incluído automaticamente'),
  ].filter(Boolean)
  return (
    <div>
      <span className="two">
        {variant || line.name}
        {about.map(text => (
          <small key={String(text)}>{text}</small>
        ))}
        <small>
          {formatQuantityWithUnit(line)} × {currency(line.price)}
          {unitSuffix(line)}
        </small>
      </span>
      <b>{free ? 'Não cobrado' : currency(lineTotal(line.price, line.quantity))}</b>
    </div>
  )
}

/** Bottles and crates are paid for now, or brought back later. */
function DepositChoice({ checkout }: { checkout: Checkout }) {
  const { state, figures } = checkout
  // Compared with '' below to tell an open question from an answered one.
  const mode = state.returnableDepositMode
  const deposit = currency(figures.deposit)
  /** An arrow key chooses what it passes: the answer is what Enter finds there. */
  const passes = useRef(false)
  // The fieldset hears the key as it bubbles up from a radio, before the browser moves the
  // selection, so passes is already set when onChange runs. After an arrow key onChange merely
  // stores the mode; after a click or the space bar it goes through answerDeposit. Enter is
  // stopped here only if goOnToTerms reports that it acted, so handlers further out do not act on
  // the same key.
  function onKeyDown(event: KeyboardEvent) {
    passes.current = event.key.startsWith('Arrow')
    if (event.key === 'Enter' && goOnToTerms()) event.stopPropagation()
  }
  // The answer can no longer change once more than 0.009 is confirmed: 0.005 leaves the radios
  // open, 0.01 disables them. The 'paid' radio carries data-door-next only while nothing is
  // answered, which is the selector full-view.tsx focuses; `|| undefined` drops the attribute
  // instead of writing it as "false", which would still match.
  const choice = (value: 'paid' | 'unpaid', title: string, text: string) => (
    <Check
      type="radio"
      name="returnable-deposit"
      checked={mode === value}
      data-door-next={(value === 'paid' && mode === '') || undefined}
      disabled={figures.confirmedAmount > 0.009}
      onChange={() => (passes.current ? setPos({ returnableDepositMode: value }) : answerDeposit(value))}
    >
      <span className="two">
        {title}
        <small className="quiet">{text}</small>
      </span>
    </Check>
  )
  // Pressing the pointer clears passes. Otherwise a click following an arrow key would count as
  // passing by and skip answerDeposit.
  return (
    <fieldset className="deposit" onKeyDown={onKeyDown} onPointerDown={() => (passes.current = false)}>
      <legend>
        <strong>Vasilhame • {deposit}</strong>
      </legend>
      {choice('paid', 'Pagou o vasilhame', 'Entra na cobrança; continuar acompanhando a devolução.')}
      {choice('unpaid', 'Não pagou o vasilhame', `Não entra na venda; cliente devolve ou acerta ${deposit} depois.`)}
      {mode === '' && <small>Escolha uma opção antes de receber o pagamento.</small>}
      {mode === 'unpaid' && (
        <small>
          Se a compra for fiado, o valor dos produtos desta venda vai para o fiado. O vasilhame permanece separado para
          devolução ou acerto.
        </small>
      )}
    </fieldset>
  )
}
