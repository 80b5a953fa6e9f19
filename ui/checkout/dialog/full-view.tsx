/*
 * Builds the complete checkout as a CheckoutView whose body, title and main button follow the
 * current step: payment, details, order or quote. Tabs write checkoutStep to the shared pos state,
 * and the next call of fullView picks the matching panel. On the quote step the footer saves a
 * proposal through the quotes store; on the other steps it confirms the sale. A sale that is paid
 * later keeps the same frame but replaces the payment panel with an explanation and may be
 * confirmed without a finished payment.
 */
import { currency } from '../../../common/money'
import { setPos } from '../../pos/state'
import { openWindow, setWindows, useWindows } from '../../pos/windows'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Notice } from '../../shell/kit/notices/Notice'
import { paymentProviderLabel } from '../charge/methods'
import { CustomerCreditPicker } from '../credit-picker/CustomerCreditPicker'
import { quoteTotal } from '../documents/quote/items'
import { QuoteStep } from '../documents/quote/QuoteStep'
import { saveQuoteFromCart } from '../documents/quote/save'
import { useQuotes } from '../documents/quote/state'
import { confirmCheckout } from '../sale/confirm'
import { missingAtDoor, missingInAddress } from '../sale/delivery/door'
import { CheckoutProgress489 } from '../sale/dialogs/CheckoutProgress489'
import { isGasDelivery } from '../sale/neighbours'
import { startCreditOnPaymentRow } from '../sale/payment/rows'
import { closeCheckout } from '../sale/receiving'
import { isKitchenEnabled } from '../sale/service-mode'
import type { CheckoutView } from './CheckoutFrame'
import { ConfirmButton } from './ConfirmButton'
import { confirmHint, confirmLabel } from './confirm-label'
import { DetailsStep } from './details/DetailsStep'
import { MoreOptions } from './MoreOptions'
import { OrderStep } from './order/OrderStep'
import { AtTheDoor, PaymentStep } from './payment/PaymentStep'
import { Fold, SaleAmounts, SaleSummary } from './SaleSummary'
import type { Checkout } from './use-checkout'

type Props = { checkout: Checkout }

/** Every way to pay a sale, its customer and its document. */
export function fullView(checkout: Props['checkout']): CheckoutView {
  // Confirming needs paymentReady unless paysLater is set. Separately, when fiscal.creditFiscal
  // holds, creditFiscalChoice must no longer be null, and paying later does not lift that
  // condition.
  const { state, busy, figures, isQuote, paysLater, fiscal } = checkout
  const { checkoutStep } = state
  // The kitchen was switched off while its step was in front.
  const step = checkoutStep === 'order' && !isKitchenEnabled(state) ? 'payment' : checkoutStep
  // The step is asked first, so the quote step speaks of saving even when isQuote is set. On the
  // other steps isQuote alone decides the wording.
  const title = step === 'quote' ? 'Salvar orçamento' : isQuote ? 'Concluir orçamento' : 'Finalizar venda'
  // The id changes with whatever can move the focus target: the step, the number of rows, the
  // active row and its method. With isGasDelivery false, one row, index 0 and a method id of 7,
  // the payment step gives "full-payment-false-1-0-7". A missing method leaves the last part
  // empty, because join writes undefined as nothing.
  return {
    id: [
      'full',
      step,
      isGasDelivery(state) && checkout.draft.collectionMode,
      checkout.rows.length,
      figures.activeRowIndex,
      checkout.activeMethod?.id,
    ].join('-'),
    title,
    initialFocus: nextField(checkout),
    steps: <Steps checkout={checkout} />,
    footer: (
      <>
        <Balance checkout={checkout} />
        {step === 'quote' ? (
          <SaveQuote checkout={checkout} />
        ) : (
          <ConfirmButton
            label={confirmLabel(checkout)}
            hint={confirmHint(checkout)}
            amount={figures.amountToReceive}
            busy={busy}
            disabled={
              (!figures.paymentReady && !paysLater) || (fiscal.creditFiscal && state.creditFiscalChoice === null)
            }
            onConfirm={confirmCheckout}
          />
        )}
      </>
    ),
    children: (
      <>
        {step === 'quote' ? (
          <QuoteStep />
        ) : step === 'order' ? (
          <OrderStep checkout={checkout} />
        ) : step === 'details' ? (
          <DetailsStep checkout={checkout} />
        ) : paysLater ? (
          <PaidLater checkout={checkout} />
        ) : (
          <PaymentStep checkout={checkout} />
        )}
        <SaleSummary checkout={checkout}>
          <Fold title="Valores, descontos e acréscimos">
            <SaleAmounts checkout={checkout} />
          </Fold>
          {step !== 'quote' && !paysLater && <CustomerCreditPicker />}
          <MoreOptions checkout={checkout} />
          <ChargeWarning />
        </SaleSummary>
      </>
    ),
  }
}

/** Where the next key belongs. */
function nextField({ state, draft, figures, paysLater, activeMethod }: Props['checkout']): string {
  // The result is a CSS selector. The checks run from the most pressing open question down to the
  // confirm button, and the first that applies wins, so their order sets the priority.
  const { checkoutStep: step, returnableDepositMode } = state
  if (step === 'details' && figures.deposit > 0 && !returnableDepositMode) return '.deposit input'
  // missingInAddress yields the name of the field still to be filled, which goes straight into the
  // selector: a result of "street" would focus [name="street"]. Gas deliveries skip this and are
  // handled by the door check below.
  const unknown = draft.fulfillmentType === 'delivery' && !isGasDelivery(state) && missingInAddress(draft.customer)
  if (step === 'details' && unknown) return `[name="${unknown}"]`
  // On the payment step of a gas delivery, a missing door detail and an unanswered deposit lead to
  // the same marker, data-door-next. The deposit radio for 'paid' carries it until a choice is
  // made.
  const open = missingAtDoor(draft.customer) || (figures.deposit > 0 && !returnableDepositMode)
  if (step === 'payment' && isGasDelivery(state) && open) return '[data-door-next]'
  // Only cash that is collected now has an amount to type. Other methods, paying later and the
  // remaining steps put focus on the confirm button.
  return step === 'payment' && !paysLater && activeMethod?.kind === 'cash'
    ? '[data-received-amount] input'
    : '[data-checkout-confirm]'
}

/** Where a sale would be concluded, a proposal is put away. */
function SaveQuote({ checkout }: Props) {
  // Saving a quote is tracked in the quotes store, where busy is a string and '' means idle, so
  // checkout.busy would not show it. An empty cart disables the button.
  const busy = useQuotes(state => state.busy !== '')
  return (
    <ConfirmButton
      label={confirmLabel(checkout)}
      amount={quoteTotal(checkout.figures)}
      busy={busy}
      disabled={!checkout.draft.cart.length}
      onConfirm={() => saveQuoteFromCart('wait')}
    />
  )
}

function Steps({ checkout }: Props) {
  const { state, busy, isTable } = checkout
  // One connected provider is enough to enable the Boleto button; it is disabled only when both
  // are missing or the checkout is busy.
  const { mercadoPagoConnected, pagBankConnected } = state.paymentConfig
  // Changing tabs writes nothing but checkoutStep, so moving back and forth leaves draft and
  // payment rows alone. Typing id by the state's own field makes a misspelt step fail to compile.
  const step = (id: typeof state.checkoutStep, label: string) => (
    <button
      type="button"
      aria-current={state.checkoutStep === id ? 'step' : undefined}
      onClick={() => setPos({ checkoutStep: id })}
    >
      {label}
    </button>
  )
  // Boleto sits among the tabs but is an action: it starts a credit on payment row 0 and has no
  // step of its own, hence no aria-current. Table sales get neither Boleto nor the quote step.
  return (
    <fieldset className="tabs" aria-label="Etapas do checkout">
      {step('payment', 'Pagamento')}
      {step('details', 'Cliente e atendimento')}
      {!isTable && (
        <button
          type="button"
          title="Disponível com Mercado Pago ou PagBank conectado"
          disabled={busy || (!mercadoPagoConnected && !pagBankConnected)}
          onClick={() => startCreditOnPaymentRow(0, 'boleto')}
        >
          Boleto
        </button>
      )}
      {!isTable && step('quote', 'Orçamento')}
      {isKitchenEnabled(state) && step('order', 'Pedido')}
    </fieldset>
  )
}

/** Where the payment stands, in one line and three figures. */
function Balance({ checkout }: Props) {
  const { state, busy, figures, activeMethod } = checkout
  // Either kind of work must show progress, so this flag is joined with the checkout's own busy
  // further down. Once figures.paymentLocked is set, the way back gives its place to cancelling
  // the sale, which opens the 'clear-sale' window instead of closing the checkout directly.
  const savingQuote = useQuotes(quotes => quotes.busy !== '')
  const [title, text] = balanceWords(checkout)
  return (
    <div className="balance">
      <p className="two">
        <strong>{title}</strong>
        <small>{text}</small>
      </p>
      <p className="two">
        <small>TOTAL</small>
        {moneyText(figures.checkoutTotal)}
      </p>
      <p className="two">
        <small>DISTRIBUÍDO</small>
        {moneyText(figures.distributedAmount)}
      </p>
      {/* With cash in front, the change stands there in large figures. */}
      {figures.changeDue > 0 && activeMethod?.kind !== 'cash' && (
        <p className="two">
          <small>TROCO</small>
          {moneyText(figures.changeDue)}
        </p>
      )}
      {activeMethod && (
        <p className="two">
          <small>FORMA ATUAL</small>
          {paymentProviderLabel(activeMethod, state.paymentConfig)}
        </p>
      )}
      <CheckoutProgress489 busy={busy || savingQuote} />
      {figures.paymentLocked ? (
        <Button look="ghost" className="loss" disabled={busy} onClick={() => openWindow('clear-sale')}>
          Cancelar venda
        </Button>
      ) : (
        <Button shortcut="Esc" disabled={busy} onClick={closeCheckout}>
          Voltar
        </Button>
      )}
    </div>
  )
}

/**
 * The order of the tests matters. A quote or a sale paid later takes no payment now, so both must
 * answer before the payment figures are looked at, and an unconfirmed split is reported before any
 * verdict on readiness.
 */
function balanceWords({ state, figures, paysLater }: Props['checkout']): [title: string, text: string] {
  if (state.checkoutStep === 'quote') return ['Proposta sem cobrança', 'Salvar não cria venda nem baixa estoque']
  if (paysLater) return ['Pedido ficará aberto', 'A cobrança será feita depois']
  if (!figures.splitConfirmed) return ['Defina a primeira cobrança', 'Escolha a forma, informe o valor e avance']
  if (figures.paymentReady) return ['Pagamento conferido', 'Pressione Enter para concluir']
  // The gap may have either sign, so its size is used, and the larger of the two figures is
  // reported. A missingAmount of 0 with an allocationGap of -5 reads as 5 missing; 20 with a gap
  // of 5 reads as 20.
  const missing = Math.max(figures.missingAmount, Math.abs(figures.allocationGap))
  return [`Falta ${currency(missing)}`, 'Confira os valores antes de concluir']
}

function PaidLater({ checkout }: Props) {
  const { state, draft } = checkout
  // Matters only outside gas deliveries, which show AtTheDoor instead. Any fulfillment other than
  // 'delivery' gets the wording for a customer who collects at the shop.
  const delivery = draft.fulfillmentType === 'delivery'
  return (
    <div className="payment">
      {isGasDelivery(state) ? (
        <AtTheDoor checkout={checkout} />
      ) : (
        <>
          <header>
            <h3>{delivery ? 'O motoboy ou a loja fará a cobrança' : 'O caixa receberá quando o cliente retirar'}</h3>
          </header>
          <p>
            A forma combinada e o troco ficam no cupom. Confirme o recebimento em Delivery quando o cliente pagar;
            depois conclua a entrega.
          </p>
        </>
      )}
    </div>
  )
}

/**
 * The two warnings are independent and can stand together. They live in the window state rather
 * than in a step, so changing tabs keeps them on screen; closing one writes '' to its own field
 * and leaves the other.
 */
function ChargeWarning() {
  const { chargeWarning, cardWarning } = useWindows()
  return (
    <>
      {chargeWarning && (
        <Notice type="warning" onClose={() => setWindows({ chargeWarning: '' })}>
          <strong>Atenção à cobrança PIX anterior</strong>
          <br />
          {chargeWarning}
        </Notice>
      )}
      {cardWarning && (
        <Notice type="warning" onClose={() => setWindows({ cardWarning: '' })}>
          <strong>Atenção à maquininha</strong>
          <br />
          {cardWarning}
        </Notice>
      )}
    </>
  )
}
