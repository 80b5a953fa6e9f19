/*
 * Checks a cart's delivery fields in a fixed order and gives them back tidied, or throws at the
 * first one refused. Nothing is written here.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { assertDeliveriesHere } from '../access'
import { customerData, liveCustomer } from '../customers/data'
import type { DeliveryCustomer } from '../records'
import { shortText, wantedAt } from '../values'

export type DeliveryData = { customer: DeliveryCustomer & { id: number }; notes: string; scheduledAt: string }

/** Where a cart goes, to whom and when; says what is missing before anybody asks for money. */
export function validateCheckout(data: Fields): DeliveryData {
  assertDeliveriesHere()
  const given = recordOf(data?.customer)
  const customer = customerData(given)
  const refusal = 'Selecione ou cadastre um cliente ativo para vincular a entrega.'
  // The customer's id may come under either name; a deleted or inactive customer is refused.
  const { id } = liveCustomer(idOf(given.id) || idOf(given.customerId), refusal)
  // Name and address are those just typed; the stored record lends only its id.
  return {
    customer: { id, ...customer },
    notes: shortText(data.notes, 1000),
    scheduledAt: wantedAt(data.scheduledAt, 'Confira o horário agendado para a entrega.'),
  }
}
