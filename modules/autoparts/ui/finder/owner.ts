import { idOf } from '../../../../common/fields'
import { toFront, withDelivery } from '../../../../ui/checkout/sale/parties'
import { checkoutCustomer543 } from '../../../../ui/fiscal/sale/customer'
import { pos, updateDraft } from '../../../../ui/pos/state'
import { rendererApi } from '../../../../ui/shell/client'
import { saleKey } from './sale-key'

/** Whom a car has brought into which sale. */
let brought = { sale: '', customer: 0 }

/** Whose car it is buys, as long as nobody else was named: whom another car has brought was nobody's choice. */
export async function nameOwner(owner: unknown): Promise<void> {
  const id = idOf(owner)
  const sale = saleKey()
  const { vehicleContext } = pos().draft
  const isOpen = () => {
    const { customer, cpfRequested, vehicleContext: now } = pos().draft
    const known = idOf(customer.id)
    const chosen = known ? known !== brought.customer || brought.sale !== sale : Boolean(customer.name)
    return sale === saleKey() && now === vehicleContext && !chosen && !customer.dirty && !cpfRequested
  }
  if (!id || !isOpen()) return
  // Without an answer the sale stays nobody's, as before.
  const row = await rendererApi.invoke('checkout:customer-get', { id }).catch(() => null)
  if (!row || !isOpen()) return
  toFront(row)
  updateDraft({ customer: withDelivery(checkoutCustomer543(row)) })
  brought = { sale, customer: id }
}
