import { currency } from '../../../../common/money'
import { Adjustments } from '../../../../ui/checkout/dialog/payment/PaymentStep'
import type { Checkout } from '../../../../ui/checkout/dialog/use-checkout'
import { doorMethod } from '../../../../ui/checkout/sale/delivery/door'
import { neighbours } from '../../../../ui/checkout/sale/neighbours'
import { editCustomer } from '../../../../ui/checkout/sale/parties'
import { setPos, updateDraft } from '../../../../ui/pos/state'
import { openWindow } from '../../../../ui/pos/windows'
import { DeliveryPanel524 } from './DeliveryPanel'
import { agreeOnMethod, isDeliveryFixed, selectPosFulfilmentMode } from './mode'

/** How the sale on the screen reaches its customer. */
export function SaleDelivery({ checkout }: { checkout: Checkout }) {
  const { state, draft, figures, paysLater } = checkout
  const { customer, fulfillmentType, collectionMode } = draft
  return (
    <DeliveryPanel524
      customer={customer}
      onCustomer={(next, typed) => (typed ? editCustomer(next) : updateDraft({ customer: next }))}
      fulfillment={fulfillmentType}
      timing={collectionMode === 'now' ? 'now' : 'later'}
      onMode={selectPosFulfilmentMode}
      methods={state.doorMethods ?? []}
      methodCode={doorMethod(state)?.code ?? ''}
      onMethod={agreeOnMethod}
      total={figures.checkoutTotal}
      busy={isDeliveryFixed(state)}
      onSelect={() => openWindow('customer', { customerMode: 'select' })}
      onCreate={() => openWindow('customer', { customerMode: 'create' })}
      onHistory={() => neighbours.gas?.openHistory(customer)}
      // Paid now, they stand above the ways of paying.
      adjustments={paysLater && <Adjustments checkout={checkout} />}
    >
      {figures.deposit > 0 && <Containers checkout={checkout} />}
    </DeliveryPanel524>
  )
}

const answers = [
  ['paid', 'Pagou o vasilhame', 'Entra na cobrança; continuar acompanhando a devolução.'],
  ['unpaid', 'Não pagou o vasilhame', 'Não entra na venda; cliente devolve ou acerta depois.'],
] as const

/** Whether the driver brings empties back is known before he leaves. */
function Containers({ checkout: { state, figures } }: { checkout: Checkout }) {
  const { returnableDepositMode: mode } = state
  return (
    <div className="door-containers">
      <strong>Vasilhame • {currency(figures.deposit)}</strong>
      {/* The question itself has the focus: an Enter out of habit must not answer it. */}
      <fieldset className="tabs" aria-label="Vasilhame" tabIndex={-1} data-door-next={mode === '' || undefined}>
        {answers.map(([answer, label, hint]) => (
          <button
            key={answer}
            type="button"
            title={hint}
            aria-pressed={mode === answer}
            disabled={isDeliveryFixed(state)}
            onClick={() => setPos({ returnableDepositMode: answer })}
          >
            {label}
          </button>
        ))}
      </fieldset>
    </div>
  )
}
