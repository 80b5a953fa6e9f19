import { Adjustments } from '../../../../ui/checkout/dialog/payment/PaymentStep'
import type { Checkout } from '../../../../ui/checkout/dialog/use-checkout'
import { doorMethod } from '../../../../ui/checkout/sale/delivery/door'
import { answerDeposit } from '../../../../ui/checkout/sale/deposit-question'
import { neighbours } from '../../../../ui/checkout/sale/neighbours'
import { editCustomer } from '../../../../ui/checkout/sale/parties'
import { updateDraft } from '../../../../ui/pos/state'
import { openWindow } from '../../../../ui/pos/windows'
import { ContainerQuestion } from './ContainerQuestion'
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
      {figures.deposit > 0 && (
        <ContainerQuestion
          price={figures.deposit}
          answer={state.returnableDepositMode}
          disabled={isDeliveryFixed(state)}
          onAnswer={answerDeposit}
        />
      )}
    </DeliveryPanel524>
  )
}
