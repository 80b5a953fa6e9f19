/*
 * Builds the short checkout for a sale settled in a single payment row, returning title, focus
 * target, footer and body as a CheckoutView instead of being a component itself. The method of
 * rows[0] steers it: cash brings the received-amount panel, a credit card the installments, and
 * other methods just a heading with advice. The tabs hand a different method to
 * pickQuickPaymentMethod, and clearing expressCheckout in the shared state leads to the complete
 * checkout.
 */
import { toCents } from '../../../common/money'
import { methodIcon } from '../../pos/payments/method-looks'
import { quickPayments } from '../../pos/payments/quick-payments'
import { setPos } from '../../pos/state'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { paymentMethodForRow, paymentProviderLabel } from '../charge/methods'
import { confirmCheckout } from '../sale/confirm'
import { CheckoutProgress489 } from '../sale/dialogs/CheckoutProgress489'
import { pickQuickPaymentMethod } from '../sale/payment/rows'
import { receiptPrintMode } from '../sale/print-choice'
import type { CheckoutView } from './CheckoutFrame'
import { ConfirmButton } from './ConfirmButton'
import { CashPanel } from './payment/CashPanel'
import { Installments } from './payment/Installments'
import { SaleAmounts, SaleSummary } from './SaleSummary'
import type { Checkout } from './use-checkout'

/**
 * Keyed by the result of receiptPrintMode, so the footer tells before confirming what will happen
 * to the receipt. A further mode needs its own text here.
 */
const printHints = {
  ask: 'Ao confirmar, escolha se deseja imprimir o cupom.',
  always: 'Cupom enviado automaticamente ao confirmar.',
  never: 'Venda sem impressão, conforme Exibição.',
}

/** One payment in cash or by card: what was handed over, and done. */
export function expressView(checkout: Checkout): CheckoutView {
  const { state, busy, figures, rows, keys, isQuote } = checkout
  // There may be no row or no known method, hence the optional chaining below. Then cash is false,
  // neither panel is shown and focus goes to the confirm button.
  const method = paymentMethodForRow(rows[0])
  const cash = method?.kind === 'cash'
  // Credit and any method that requires a customer are left out of the tabs, whatever
  // quickPayments lists. The action kept beside each method finds its shortcut in keys.
  const quick = quickPayments(checkout.methods).filter(
    ({ method }) => method.kind !== 'credit' && !method.requiresCustomer,
  )
  // The id contains the method, so switching from cash to card changes the view's identity
  // together with its initialFocus. Confirming depends on paymentReady alone, as paying later is
  // not considered here. The amounts block compares both totals through toCents, since raw
  // decimals can differ without a real difference: 0.1 + 0.2 is not exactly 0.3.
  return {
    id: `express-${method?.id}`,
    title: 'Recebimento rápido',
    initialFocus: cash ? '[data-received-amount] input' : '[data-checkout-confirm]',
    footer: (
      <>
        <div className="balance">
          <p className="two">
            <small>{printHints[receiptPrintMode()]}</small>
          </p>
          <CheckoutProgress489 busy={busy} />
          <Button disabled={busy} onClick={() => setPos({ expressCheckout: false })}>
            Checkout completo
          </Button>
        </div>
        <ConfirmButton
          label={isQuote ? 'Concluir orçamento' : 'Confirmar venda'}
          amount={figures.checkoutTotal}
          busy={busy}
          disabled={!figures.paymentReady}
          onConfirm={confirmCheckout}
        />
      </>
    ),
    children: (
      <>
        <div className="payment">
          <header>
            <h3>{paymentProviderLabel(method, state.paymentConfig)}</h3>
            <small className="quiet">
              {cash
                ? 'Informe o valor entregue e confira o troco.'
                : method?.provider === 'mercado_pago_point'
                  ? 'Ao confirmar, o valor vai para a maquininha conectada.'
                  : 'Confirme somente depois da aprovação na maquininha.'}
            </small>
          </header>
          <fieldset className="tabs" aria-label="Formas de pagamento">
            {quick.map(({ method: other, action }) => (
              <button
                key={other.id}
                type="button"
                aria-pressed={other.id === method?.id}
                disabled={busy}
                onClick={() => pickQuickPaymentMethod(other)}
              >
                <Icon of={methodIcon(other)} />
                {paymentProviderLabel(other, state.paymentConfig)}
                <Kbd>{keys[action]}</Kbd>
              </button>
            ))}
          </fieldset>
          {cash && rows[0] && <CashPanel row={rows[0]} index={0} express />}
          {method?.kind === 'credit_card' && rows[0] && (
            <div className="cash">
              <Installments row={rows[0]} index={0} />
            </div>
          )}
        </div>
        <SaleSummary checkout={checkout}>
          {/* The goods say what they cost, the corner what is due. */}
          {toCents(figures.checkoutTotal) !== toCents(figures.itemsSubtotal) && <SaleAmounts checkout={checkout} />}
        </SaleSummary>
      </>
    ),
  }
}
