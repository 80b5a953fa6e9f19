import { useState } from 'react'
import { CheckoutCustomerPicker } from '../../customers/picker/CheckoutCustomerPicker'
import { hearBeside } from '../../pos/cart/scanner-ear'
import { pos, setPos, usePos } from '../../pos/state'
import { closeWindow, useWindows } from '../../pos/windows'
import { neighbours } from '../sale/neighbours'
import { selectCheckoutCustomer, submitCheckoutCustomer } from '../sale/parties'

/** Whose sale it is. */
export function CustomerWindow() {
  // Who wanted a proposal must not find a sale to be concluded afterwards.
  const [quoting] = useState(() => pos().checkoutStep === 'quote')
  const mode = useWindows(state => state.customerMode)
  const { customer, vehicleContext } = usePos(state => state.draft)
  const doorMethods = usePos(state => state.doorMethods)
  const autoParts = usePos(state => state.businessProfile === 'autoparts')
  return (
    <CheckoutCustomerPicker
      current={customer}
      initialMode={mode}
      autoPartsMode={autoParts}
      initialVehicle={vehicleContext}
      onSelect={selectCheckoutCustomer}
      onHistory={doorMethods ? () => neighbours.gas?.openHistory(customer) : undefined}
      onSave={submitCheckoutCustomer}
      onCode={hearBeside}
      onClose={() => {
        if (quoting && pos().checkoutOpen) setPos({ checkoutStep: 'quote' })
        closeWindow()
      }}
    />
  )
}
