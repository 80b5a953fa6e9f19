/*
 * Marks the kitchen's tickets as paid when the sale that pays for them is stored, starting from
 * the first ticket's id in the checkout.
 */
import { idOf } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { SalePart } from '../sale/parts'

/** A sale pays all that was cooked for it ahead. */
export const kitchenSalePart: SalePart = {
  name: 'Cozinha',
  stored({ number, stamp, checkout }) {
    const ticketId = idOf(checkout.payload.preparationTicketId)
    // A sale without a usable ticket id changes nothing here.
    if (!ticketId) return
    statement(
      state.db,
      `UPDATE preparation_tickets SET payment_status = 'paid', notes = trim(COALESCE(notes, '') || @note), updated_at = @stamp
       WHERE id = @ticketId OR first_ticket_id = @ticketId`,
    ).run({ note: ` • Venda ${number} paga`, stamp, ticketId })
  },
}
