import { CheckoutCustomerPicker } from '../../customers/picker/CheckoutCustomerPicker'
import { usePos } from '../../pos/state'
import { selectCheckoutCustomer, submitCheckoutCustomer } from '../sale/parties'
import { closeWindow, useWindows } from '../sale/windows'

/** Whose sale it is. */
export function CustomerWindow() {
  const mode = useWindows(state => state.customerMode)
  const { customer, vehicleContext } = usePos(state => state.draft)
  const autoParts = usePos(state => state.businessProfile === 'autoparts')
  return (
    <CheckoutCustomerPicker
      current={customer}
      initialMode={mode}
      autoPartsMode={autoParts}
      initialVehicle={vehicleContext}
      onSelect={selectCheckoutCustomer}
      onSave={submitCheckoutCustomer}
      onClose={closeWindow}
    />
  )
}
